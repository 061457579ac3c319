#pragma once
// How a mesh looks: a shader by name with its textures, colours and numbers.
//
//     { "shader": "Unlit/Transparent", "_MainTex": "Backdrops/Kitchen", "_Color": "#4A5881" }
//
// is a file "NAME.material.json"; "scale" is the main texture's. A path that has no such file but a texture
// means the plain sprite shader with that texture; a shader's name means that shader, all white.
//
// Every material has "_Color", multiplied into the vertices: meshes whose materials differ only in it are drawn in one call.
#include "engine/graphics/shader.h"
#include "engine/graphics/texture.h"
#include "engine/objects/vectors.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Values of "_SrcBlend" and "_DstBlend".
enum class eBlend { ZERO, ONE, SOURCE_ALPHA, ONE_MINUS_SOURCE_ALPHA, TARGET_COLOR, ONE_MINUS_TARGET_ALPHA };

class Material {
public:
    static constexpr std::string_view SPRITE = "Sprite"; // the plain shader
    static constexpr std::string_view MAIN_TEXTURE = "_MainTex";
    static constexpr std::string_view MAIN_COLOR = "_Color";

    static std::shared_ptr<Material> LoadResource(const std::string& path); // null when missing
    // An unknown shader throws ArgumentError.
    static std::shared_ptr<Material> Create(std::string_view shader = SPRITE,
                                            std::shared_ptr<Texture> texture = nullptr);
    std::shared_ptr<Material> Copy() const;

    const std::string& Name() const { return m_Name; }
    void SetName(std::string name) { m_Name = std::move(name); }

    const std::shared_ptr<const Shader>& GetShader() const { return m_Shader; }
    std::string_view ShaderName() const { return m_Shader->Name(); }
    // Keeps all values, also those that the new shader lacks. Null and unknown names throw ArgumentError.
    void SetShader(std::shared_ptr<const Shader> shader);
    void SetShader(std::string_view name);
    // Whether the shader has it.
    bool HasProperty(std::string_view name) const { return m_Shader->HasProperty(name); }

    // --- Values; unset ones read as the shader's defaults (white, 0, no texture)
    Color GetColor(std::string_view name = MAIN_COLOR) const;
    void SetColor(std::string_view name, const Color& color);
    const Color& MainColor() const { return m_Color; }
    void SetMainColor(const Color& color) { m_Color = color; }
    float Alpha() const { return m_Color.a; }
    void SetAlpha(float alpha) { m_Color.a = alpha; }
    // Fully transparent, so that drawing can be skipped: with default blending each shader's output is multiplied by "_Color".
    bool IsTransparent() const { return m_Color.a < 0.5f / 255 && !m_Shader->HasOwnBlending(); }

    float GetFloat(std::string_view name) const;
    void SetFloat(std::string_view name, float value);
    int GetInt(std::string_view name) const { return int(GetFloat(name)); }
    void SetInt(std::string_view name, int value) { SetFloat(name, float(value)); }

    std::shared_ptr<Texture> GetTexture(std::string_view name = MAIN_TEXTURE) const;
    void SetTexture(std::string_view name, std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& MainTexture() const { return m_Texture; }
    void SetMainTexture(std::shared_ptr<Texture> texture);
    // How often the main texture is repeated over the mesh.
    Vector2 TextureScale() const { return m_TextureScale; }
    void SetTextureScale(Vector2 scale) { m_TextureScale = scale; }

    // --- For drawing
    Vector4 Find(std::string_view name) const; // a colour or number; the shader's default when it is not set
    // Whether meshes with either can be batched into one draw call, given the same main texture; "_Color"
    // and the texture's scale are in the vertices.
    bool CanBatchWith(const Material& other) const;

private:
    friend class Renderer;
    struct NamedValue {
        std::string_view Name; // interned
        Vector4 Value;
        bool operator==(const NamedValue&) const = default;
    };
    struct NamedTexture {
        std::string_view Name;
        std::shared_ptr<Texture> Image;
        bool operator==(const NamedTexture&) const = default;
    };
    static std::shared_ptr<Material> ReadFile(const std::string& file);
    Material() = default;
    Material(const Material&) = default;
    void Set(std::string_view name, const Vector4& value);

    std::string m_Name;
    std::shared_ptr<const Shader> m_Shader;
    Color m_Color;
    std::shared_ptr<Texture> m_Texture;
    Vector2 m_TextureScale{1};
    std::vector<NamedValue> m_Numbers; // sorted by name
    std::vector<NamedTexture> m_Textures;
    uint32_t m_Owner = 0; // the serial number of the renderer whose own copy it is
};

} // namespace engine
