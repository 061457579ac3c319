#pragma once
// Films: video files, and a texture that shows the picture of a given time.
//
// With a visible window a thread decodes a few pictures ahead. After a seek the last picture stays until the new one is
// decoded, so that no frame waits for it. Without one, pictures are decoded when they are asked for, so that a film that
// isn't seen decodes only one. Sound tracks are ordinary audio clips, to be played by audio sources.
#include "engine/graphics/texture.h"
#include "engine/graphics/window.h"
#include "engine/sound/audio.h"

namespace engine {

class FilmPrefetcher;
class FilmDecoder;

class Film {
public:
    struct Track {
        std::string Language; // as the file labels it: "eng", "fre"; often empty
        std::shared_ptr<AudioClip> Sound;
    };

    // From the content: "NativeMoviePlayer/Intro" is "streaming/NativeMoviePlayer/Intro.mp4". Null when missing.
    static std::shared_ptr<Film> LoadResource(const std::string& path);
    // Null, with a line in the log, when there is nothing to show in it.
    static std::shared_ptr<Film> LoadFile(const std::string& file);
    // Whether its first picture can be decoded. Any thread may ask.
    static bool CanBeShown(const std::string& file);

    const std::string& Name() const { return m_Name; } // the file's, without extension
    void SetName(std::string name) { m_Name = std::move(name); }
    const std::string& File() const { return m_File; }
    int Width() const { return m_Width; }
    int Height() const { return m_Height; }
    double Length() const { return m_Length; } // seconds
    double FrameRate() const { return m_FrameRate; }
    const std::vector<Track>& Tracks() const { return m_Tracks; }

private:
    friend class FilmDecoder;
    std::string m_Name, m_File;
    int m_Stream = -1, m_Width = 0, m_Height = 0;
    double m_Length = 0, m_FrameRate = 0;
    std::vector<Track> m_Tracks;
};

enum class eFilmPicture { LOADING, READY, FAILED }; // FAILED: the film has no readable picture

class FilmTexture final : public Texture {
public:
    explicit FilmTexture(const std::shared_ptr<Film>& film, bool isAhead = Window::IsVisible());
    ~FilmTexture() override;

    void SetTime(double seconds) { m_Time = seconds; }
    eFilmPicture State();             // of that time's picture
    const Picture& Pixels() override; // empty while there is none
    void SetPixels(Picture picture) override;

private:
    void Refresh() override;

    std::unique_ptr<FilmDecoder> m_Decoder; // only one of the two is set
    std::unique_ptr<FilmPrefetcher> m_Prefetcher;
    double m_Time = 0;
    Picture m_Picture;
    bool m_IsNew = false; // m_Picture isn't uploaded yet
};

} // namespace engine
