#pragma once
// Shaders by name, from tables of small sources. Any part of the game can add a table of its own:
//
//     static const engine::Shader::Data SHADERS[] = {{"Moonlight", "float _Height", "color = Picture() * ..."}};
//
// A row is a name, the properties that its materials have besides "_Color" and "_MainTex", and the body of the fragment
// shader, which sets `color` from:
//
//     Picture()   the main texture, multiplied by its alpha, as all textures are
//     v_Tint      vertex colour times "_Color", multiplied by its alpha
//     v_Uv2       0..1 across the mesh from its bottom left, or the mesh's second texture coordinates
//     v_World     the position in the world
//
// Blending is "one, one minus alpha", unless the shader has "_SrcBlend" and "_DstBlend".
#include "engine/objects/registered.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Shader {
public:
    enum class eKind : uint8_t { FLOAT, INT, COLOR, TEXTURE };
    struct Property {
        std::string_view Name;
        eKind Kind = eKind::FLOAT;
        Vector4 Default{0};
    };
    // A row of the table.
    struct Data : Registered<Data> {
        Data(std::string_view name, std::string_view properties, std::string_view body)
            : Name(name)
            , Properties(properties)
            , Body(body) {}
        std::string_view Name, Properties, Body;
    };

    // Null when no shader has that name. Always the same one for a name.
    static std::shared_ptr<const Shader> Find(std::string_view name);
    static std::shared_ptr<const Shader> LoadResource(const std::string& name) { return Find(name); }

    std::string_view Name() const { return m_Data.Name; }
    std::string_view Body() const { return m_Data.Body; }
    const std::vector<Property>& Properties() const { return m_Properties; }
    bool HasProperty(std::string_view name) const;
    bool UsesUv2() const { return m_UsesUv2; } // reads the second texture coordinates
    bool IsPlain() const { return m_IsPlain; } // the picture and the tint, no more
    bool HasOwnBlending() const { return m_HasOwnBlending; }

private:
    explicit Shader(const Data& data);
    const Data& m_Data;
    std::vector<Property> m_Properties;
    bool m_UsesUv2, m_HasOwnBlending, m_IsPlain;
};

} // namespace engine
