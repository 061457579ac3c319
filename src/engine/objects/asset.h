#pragma once
// A settings asset: an object that belongs to no scene, read from a content file or made in memory. Those from files belong
// to the resource cache until the runtime ends, so that all references to one asset lead to the same object.
//
//     { "type": "FrameworkSettings", "m_Settings": ["Initialization/FlowSettings"] }
#include "engine/objects/object.h"
#include "engine/objects/type.h"

#include <memory>
#include <string>

namespace engine {

class Asset : public Object {
public:
    static void Describe(Type<Asset>&) {}
    ~Asset() override;

    const std::string& Name() const { return m_Name; }
    void SetName(std::string name) { m_Name = std::move(name); }
    const TypeInfo& GetType() const { return *m_Type; }

    virtual void OnCreate() {} // once, after its fields are set
    virtual void OnEnable() {} // right after OnCreate
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

    // An asset made in memory: created and enabled when this returns.
    template <class T> static std::shared_ptr<T> Create(std::string name = {}) {
        return std::static_pointer_cast<T>(Create(TypeOf<T>(), std::move(name)));
    }
    static std::shared_ptr<Asset> Create(const TypeInfo& type, std::string name = {});
    // A copy of its fields, as a new object with callbacks of its own.
    static std::shared_ptr<Asset> Copy(const Asset& original);

private:
    friend class ContentFile;
    std::string m_Name;
    const TypeInfo* m_Type = nullptr;
};

} // namespace engine
