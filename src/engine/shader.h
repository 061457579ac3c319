#pragma once
// Shaders by name, from one table of small sources (shader.cpp). A shader says which properties its materials have.
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Shader {
public:
    // Null when no shader has that name. Always the same one for a name.
    static std::shared_ptr<const Shader> Find(std::string_view name);
    static std::shared_ptr<const Shader> LoadResource(const std::string& name) { return Find(name); }

    std::string_view Name() const;
    bool HasProperty(std::string_view name) const;

private:
    friend class Gpu;
    friend class Material;
    struct Data;
    explicit Shader(const Data& data) : m_Data(data) {}
    const Data& m_Data;
};

} // namespace engine
