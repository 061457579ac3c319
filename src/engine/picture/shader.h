#pragma once
// Shaders by name, from one table of small sources (shader.cpp). A shader says which properties its
// materials have besides "_Color" and "_MainTex".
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
    struct Data {
        std::string_view Name, Properties, Body;
    };

    // Null when no shader has that name. Always the same one for a name.
    static std::shared_ptr<const Shader> Find(std::string_view name);
    static std::shared_ptr<const Shader> LoadResource(const std::string& name) { return Find(name); }

    std::string_view Name() const { return m_Data.Name; }
    std::string_view Body() const { return m_Data.Body; }
    const std::vector<Property>& Properties() const { return m_Properties; }
    bool HasProperty(std::string_view name) const;
    bool UsesPlace() const { return m_UsesPlace; } // reads the second texture coordinates
    bool IsPlain() const { return m_IsPlain; }     // the picture and the tint, no more
    bool HasOwnBlending() const { return m_HasOwnBlending; }

private:
    explicit Shader(const Data& data);
    const Data& m_Data;
    std::vector<Property> m_Properties;
    bool m_UsesPlace, m_HasOwnBlending, m_IsPlain;
};

} // namespace engine
