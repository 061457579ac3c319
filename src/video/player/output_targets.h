#pragma once
// Where a film's sound and picture go: components of the scene that a PlumoVideoPlayer is given, one of each kind.
//
// Invariant: a film is fitted to the size that the surface has in the scene, not to the size that the previous film
// gave it.
#include "engine/graphics/camera.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/component.h"
#include "engine/sound/audio_source.h"
#include "video/player/video_resource.h"

namespace engine {
class RectTransform;
}

namespace PlumoStudios::Videos {

using VideoResources::eAspectMode;

namespace Utilities::ScalingMethods {
using ScalingMethod = engine::Vector2 (*)(engine::Vector2 source, engine::Vector2 target);
ScalingMethod GetMethod(eAspectMode mode); // null for a number that is no mode
} // namespace Utilities::ScalingMethods

namespace Output::Audio {

enum class eAudioOutputMode { NONE, AUDIO_SOURCE, DIRECT, API_ONLY };

// The engine's player keeps the audio source in sync with the picture. The callbacks are for derived targets that have
// more to do.
class AudioTarget : public engine::Component {
public:
    static void Describe(engine::Type<AudioTarget>& type);

    float Volume() const { return m_Volume; }
    engine::Event<AudioTarget&> Modified;

    virtual eAudioOutputMode OutputMode() const = 0;
    virtual engine::AudioSource* GetAudioSource() = 0; // may be null
    virtual void OnPlaybackEnded() {}
    virtual void OnPlaybackPaused() {}
    virtual void OnPlaybackPositionModified(float ratio) {}
    virtual void OnPlaybackResumed() {}
    virtual void OnPlaybackStarted() {}
    virtual void OnPlaybackStopped() {}

protected:
    void NotifyModified() { Modified(*this); }

private:
    float m_Volume = 1;
};

class AudioSourceTarget : public AudioTarget {
public:
    static void Describe(engine::Type<AudioSourceTarget>& type);
    eAudioOutputMode OutputMode() const override { return eAudioOutputMode::AUDIO_SOURCE; }
    engine::AudioSource* GetAudioSource() override { return m_AudioSource.Get(); }

private:
    engine::Ref<engine::AudioSource> m_AudioSource;
};

// The AudioManager's channel for films.
class AudioManagerTarget final : public AudioSourceTarget {
public:
    engine::AudioSource* GetAudioSource() override;
};

// An audio source of its own, which the game's sound settings don't mute.
class AudioDeviceTarget final : public AudioTarget {
public:
    static void Describe(engine::Type<AudioDeviceTarget>& type);
    eAudioOutputMode OutputMode() const override { return eAudioOutputMode::DIRECT; }
    engine::AudioSource* GetAudioSource() override { return FindComponent<engine::AudioSource>(); }
};

} // namespace Output::Audio

namespace Output::Video {

class VideoTarget : public engine::Component {
public:
    static void Describe(engine::Type<VideoTarget>& type) { type.Inherits<Component>(); }

    engine::Event<VideoTarget&> Modified;
    virtual void Resize(engine::Vector2 sourceSize, eAspectMode mode);
    virtual void Show(const std::shared_ptr<engine::Texture>& film) = 0;

protected:
    virtual engine::Vector2 GetTargetSize() const = 0; // of the surface now
    virtual void SetScaledSize(engine::Vector2 size) = 0;
    void NotifyModified() { Modified(*this); }

    eAspectMode m_AspectRatio{}; // as it was resized last
    engine::Vector2 m_Size{0};

private:
    engine::Vector2 m_OriginalSize{0}, m_FittedSize{-1};
};

enum class eCameraPlane { FarClip, NearClip };
ENUM_NAMES(eCameraPlane, FarClip, NearClip)

// Shows the film behind or in front of everything that a camera sees. This is the UI camera if there is one,
// whatever the scene says.
class CameraVideoTarget final : public VideoTarget {
public:
    static void Describe(engine::Type<CameraVideoTarget>& type);
    engine::Camera* GetCamera() const;
    float TargetCameraAlpha() const { return m_CameraAlpha; }
    void Resize(engine::Vector2 sourceSize, eAspectMode mode) override;
    void Show(const std::shared_ptr<engine::Texture>& film) override;
    void OnDisable() override;

protected:
    engine::Vector2 GetTargetSize() const override;
    void SetScaledSize(engine::Vector2 size) override;

private:
    engine::Ref<engine::Camera> m_Camera; // also the one that is fitted to the film
    float m_CameraAlpha = 1;
    eCameraPlane m_CameraPlane = eCameraPlane::FarClip;
    engine::Ref<engine::MeshRenderer> m_Plane;
};

// Draws each frame into a texture. Resize may replace the texture: read TargetTexture again after it.
class RenderTextureVideoTarget final : public VideoTarget {
public:
    const std::shared_ptr<engine::RenderTexture>& TargetTexture() const { return m_Texture; }
    void SetTargetTexture(std::shared_ptr<engine::RenderTexture> texture);
    void Show(const std::shared_ptr<engine::Texture>& film) override;
    void OnLateFrame() override;

protected:
    engine::Vector2 GetTargetSize() const override;
    void SetScaledSize(engine::Vector2 size) override;

private:
    std::shared_ptr<engine::RenderTexture> m_Texture;
    std::shared_ptr<engine::Material> m_Film;
};

class RendererVideoTarget : public VideoTarget {
public:
    static void Describe(engine::Type<RendererVideoTarget>& type);
    engine::Renderer* TargetMaterialRenderer() const { return m_Renderer.Get(); }
    const std::string& TargetMaterialProperty() const { return m_PropertyName; }
    void SetTargetMaterialProperty(std::string name) { m_PropertyName = std::move(name); }
    void Show(const std::shared_ptr<engine::Texture>& film) override;

private:
    engine::Ref<engine::Renderer> m_Renderer;
    std::string m_PropertyName{engine::Material::MAIN_TEXTURE};
};

// Scales its object to fit; the mesh has to be one unit large.
class MeshRendererVideoTarget final : public RendererVideoTarget {
protected:
    engine::Vector2 GetTargetSize() const override;
    void SetScaledSize(engine::Vector2 size) override;
};

// Shows the film in a rectangle of a canvas; invisible before the first frame.
class SpriteRendererVideoTarget final : public RendererVideoTarget {
public:
    void OnCreate() override;

protected:
    engine::Vector2 GetTargetSize() const override;
    void SetScaledSize(engine::Vector2 size) override;

private:
    engine::Ref<engine::RectTransform> m_RectTransform;
};

} // namespace Output::Video
} // namespace PlumoStudios::Videos
