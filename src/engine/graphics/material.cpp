/*
 * Holds a shader with the values and textures set for it, in two lists sorted by name that Lookup
 * and LowerBound search. The main texture and main colour are kept apart from these lists, in
 * fields of their own. Values that aren't set come from the shader's defaults. LoadResource builds
 * a material from a file, a texture or a shader's name, and caches it.
 */
#include "engine/graphics/material.h"

#include "engine/objects/content.h"
#include "engine/objects/errors.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <unordered_set>

namespace engine {

namespace {

// Property names live as long as the program, so that materials can keep views of them.
std::string_view Intern(std::string_view name) {
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    // Nothing is erased, and the strings in a set keep their address when it grows, so the views
    // stay valid.
    static std::unordered_set<std::string, Hash, std::equal_to<>> names;
    auto found = names.find(name);
    if (found == names.end()) found = names.emplace(name).first;
    return *found;
}

// The items must be sorted by name. The result is also the place to insert a missing name without
// breaking that order.
template <class Items> auto LowerBound(Items& items, std::string_view name) {
    return std::lower_bound(items.begin(), items.end(), name,
                            [](const auto& item, std::string_view wanted) { return item.Name < wanted; });
}

template <class Items> auto Lookup(Items& items, std::string_view name) -> decltype(&*items.begin()) {
    const auto found = LowerBound(items, name);
    return found != items.end() && found->Name == name ? &*found : nullptr;
}

} // namespace

// Throws ArgumentError, through SetShader, when no shader has that name.
std::shared_ptr<Material> Material::Create(std::string_view shader, std::shared_ptr<Texture> texture) {
    std::shared_ptr<Material> material(new Material);
    material->SetShader(shader);
    material->m_Texture = std::move(texture);
    return material;
}

std::shared_ptr<Material> Material::LoadResource(const std::string& path) {
    return Resources::Cached<Material>(path, [&]() -> std::shared_ptr<Material> {
        const std::string file = Resources::FindResource(path, {".material.json"});
        std::shared_ptr<Material> material;
        if (file.empty()) {
            // Without a material file, the path may name a texture, which gets the sprite shader,
            // or else a shader. If it is none of these, the result is null.
            if (auto texture = Texture::LoadResource(path))
                material = Create(SPRITE, std::move(texture));
            else if (Shader::Find(path))
                material = Create(path);
        } else
            material = ReadFile(file);
        // "Units/Tank" becomes "Tank". Without a slash, npos + 1 is 0 and the whole path is the
        // name.
        if (material) material->m_Name = path.substr(path.rfind('/') + 1);
        return material;
    });
}

std::shared_ptr<Material> Material::ReadFile(const std::string& file) {
    DataReader reader(file);
    const Value content = ParseContent(Resources::ReadFile(file).value_or(""), file);
    if (!content.IsTable()) reader.Fail("a material is a table");
    const std::string shader = content["shader"].Or<std::string>(std::string(SPRITE));
    // Checked before Create, so that the message comes from the reader of this file.
    if (!Shader::Find(shader)) reader.Fail("no shader is named \"" + shader + "\"");
    auto material = Create(shader);
    for (const auto& [name, value] : content.Members()) {
        if (name == "shader") continue;
        if (name == "scale")
            ReadField(material->m_TextureScale, value, reader);
        else if (!material->HasProperty(name))
            reader.Fail("the shader \"" + shader + "\" has no " + name);
        else if (value.IsNumber())
            material->SetFloat(name, value.As<float>());
        else if (value.IsText() && !value.Text().starts_with('#')) {
            auto texture = Texture::LoadResource(value.Text());
            // Only a warning: the property is then set to null, and is drawn with white.
            if (!texture) reader.Warn("missing texture \"" + value.Text() + "\"");
            material->SetTexture(name, std::move(texture));
        } else {
            Color color;
            ReadField(color, value, reader);
            material->SetColor(name, color);
        }
    }
    return material;
}

std::shared_ptr<Material> Material::Copy() const {
    // Shader and textures are shared with the original; numbers and colours are the copy's own.
    std::shared_ptr<Material> copy(new Material(*this));
    copy->m_Owner = 0;
    return copy;
}

void Material::SetShader(std::shared_ptr<const Shader> shader) {
    if (!shader) throw ArgumentNull("shader");
    // Values set earlier stay, even those that the new shader doesn't have, and CanBatchWith still
    // compares them.
    m_Shader = std::move(shader);
}

void Material::SetShader(std::string_view name) {
    auto shader = Shader::Find(name);
    if (!shader) throw ArgumentError("no shader is named \"" + std::string(name) + "\"");
    m_Shader = std::move(shader);
}

Vector4 Material::Find(std::string_view name) const {
    // A value set here comes before the shader's default, and an unknown name gives zeros. The
    // main colour set by SetColor isn't found this way.
    if (const NamedValue* number = Lookup(m_Numbers, name)) return number->Value;
    for (const Shader::Property& property : m_Shader->Properties())
        if (property.Name == name) return property.Default;
    return Vector4(0);
}

void Material::Set(std::string_view name, const Vector4& value) {
    const auto found = LowerBound(m_Numbers, name);
    if (found != m_Numbers.end() && found->Name == name)
        found->Value = value;
    else
        m_Numbers.insert(found, {Intern(name), value});
}

Color Material::GetColor(std::string_view name) const {
    if (name == MAIN_COLOR) return m_Color;
    const Vector4 v = Find(name);
    return {v.x, v.y, v.z, v.w};
}

void Material::SetColor(std::string_view name, const Color& color) {
    if (name == MAIN_COLOR)
        m_Color = color;
    else
        Set(name, {color.r, color.g, color.b, color.a});
}

float Material::GetFloat(std::string_view name) const { return Find(name).x; }
// Fills all four components; GetFloat reads back the first.
void Material::SetFloat(std::string_view name, float value) { Set(name, Vector4(value)); }

std::shared_ptr<Texture> Material::GetTexture(std::string_view name) const {
    if (name == MAIN_TEXTURE) return m_Texture;
    const NamedTexture* found = Lookup(m_Textures, name);
    // Null both for a texture that was never set and for an unknown name.
    return found ? found->Image : nullptr;
}

void Material::SetTexture(std::string_view name, std::shared_ptr<Texture> texture) {
    if (name == MAIN_TEXTURE) {
        m_Texture = std::move(texture);
        return;
    }
    const auto found = LowerBound(m_Textures, name);
    if (found != m_Textures.end() && found->Name == name)
        found->Image = std::move(texture);
    else
        m_Textures.insert(found, {Intern(name), std::move(texture)});
}

void Material::SetMainTexture(std::shared_ptr<Texture> texture) { m_Texture = std::move(texture); }

bool Material::CanBatchWith(const Material& other) const {
    // The main texture, main colour and texture scale aren't compared, so a caller must handle
    // differences in them itself. As the lists are sorted, the order in which values were set
    // doesn't matter. A value set to its default still differs from one not set.
    return this == &other ||
           (m_Shader == other.m_Shader && m_Numbers == other.m_Numbers && m_Textures == other.m_Textures);
}

} // namespace engine
