#pragma once
// Small components for scenes: allowed orientations of the device, a texture that keeps its proportions, a replaced
// shader.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

namespace engine {
class Renderer;
}

namespace Plumo {

class OrientationSetup : public engine::Component {
public:
    enum class Orientation {
        LandscapeBoth,
        PortraitBoth,
        All,
        LandscapeLeft,
        LandscapeRight,
        Portrait,
        PortraitUpsideDown
    };
    static void Describe(engine::Type<OrientationSetup>& type);
    void SetAllowedOrientation(Orientation allowedOrientation);
    void UpdateOrientation() const;
    // As the platform reports it: 1 portrait, 2 upside down, 3 and 4 landscape to the left and right.
    static int GetScreenOrientation();

    void OnCreate() override { UpdateOrientation(); }

private:
    Orientation m_AllowedOrientation = Orientation::LandscapeBoth;
};
ENUM_NAMES(OrientationSetup::Orientation, LandscapeBoth, PortraitBoth, All, LandscapeLeft, LandscapeRight,
           Portrait, PortraitUpsideDown)

// Shows less of a texture along the shorter side of a surface, in place of squeezing it.
class RendererRatioToUV : public engine::Component {
public:
    static void Describe(engine::Type<RendererRatioToUV>& type);
    void ApplyTiling() const;
    void OnCreate() override { ApplyTiling(); }

private:
    // The only one that materials have; empty: nothing is scaled
    std::string m_TexturePropertyName = "_MainTex";
    bool m_UseScaleInsteadOfBounds = false;
};

// Replaces a shader and its colour on everything below its object, and again whenever other code restores them.
class ShaderSwitcher : public engine::Component {
public:
    static void Describe(engine::Type<ShaderSwitcher>& type);
    void SwitchShader() const;
    void OnStart() override;
    void OnLateFrame() override;

private:
    std::string m_OriginalShaderName, m_NewShaderName;
    engine::Color m_MainColor{1, 1, 1, 1};
    engine::Ref<engine::Renderer> m_Renderer;
};

} // namespace Plumo
