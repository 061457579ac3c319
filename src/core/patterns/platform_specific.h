#pragma once
// One authored value for each store platform; Value is that of the running one.
#include "engine/objects/type.h"

#include <string>

namespace Plumo {

template <class T> class PlatformSpecific {
public:
    static void Describe(engine::Type<PlatformSpecific>& type) {
        type.Field("m_Amazon", &PlatformSpecific::m_Amazon);
        type.Field("m_Apple", &PlatformSpecific::m_Apple);
        type.Field("m_GooglePlay", &PlatformSpecific::m_GooglePlay);
        type.Field("m_Standalone", &PlatformSpecific::m_Standalone);
    }

    PlatformSpecific() = default;
    explicit PlatformSpecific(const T& value)
        : m_Amazon(value)
        , m_Apple(value)
        , m_GooglePlay(value)
        , m_Standalone(value) {}

    // The game is built for Google Play.
    const T& Value() const { return m_GooglePlay; }
    void SetValue(const T& value) { m_GooglePlay = value; }

    T m_Amazon{}, m_Apple{}, m_GooglePlay{}, m_Standalone{};
};

using PlatformSpecificString = PlatformSpecific<std::string>;

} // namespace Plumo
