/*
 * Plays film files through FFmpeg: pictures become a texture, sound tracks become audio clips.
 * Loading reads a file's properties and closes it again; each decoder and each track reader then
 * opens the file for itself, so their positions are independent. A FilmTexture asks for the
 * picture of its time, either from a decoder on the calling thread, which blocks until it is
 * decoded, or from a prefetcher, whose own thread decodes a few pictures ahead. That thread and
 * the game's share the queue, the wanted time and a seek counter under one mutex.
 */
#include "engine/graphics/film.h"

#include "engine/graphics/gpu.h"
#include "engine/host/device.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/runtime_scoped.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <filesystem>
#include <glm/common.hpp>
#include <limits>
#include <mutex>
#include <thread>
#include <utility>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace engine {

namespace {

// FFmpeg's free functions take the address of a pointer, because they also set it to null. Here
// that is the address of the parameter, which is a copy.
template <auto Free> struct Freeing {
    template <class T> void operator()(T* pointer) const { Free(&pointer); }
};
template <class T, auto Free> using Owned = std::unique_ptr<T, Freeing<Free>>;

std::string ErrorText(int error) {
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(error, text, sizeof(text));
    return text;
}

// Whether the file's header describes its streams completely. Otherwise its first seconds have to be decoded.
bool IsDescribed(const AVFormatContext& file) {
    for (unsigned i = 0; i < file.nb_streams; ++i) {
        const AVStream& stream = *file.streams[i];
        const AVCodecParameters& codec = *stream.codecpar;
        const bool hasLength = stream.duration > 0 || file.duration > 0;
        // Streams that are neither picture nor sound, such as subtitles, can't make the
        // description incomplete. A length counts whether it is given for the stream or for the
        // whole file.
        if (codec.codec_type == AVMEDIA_TYPE_VIDEO
                ? codec.width < 1 || codec.height < 1 || stream.avg_frame_rate.num < 1 || !hasLength
                : codec.codec_type == AVMEDIA_TYPE_AUDIO &&
                      (codec.sample_rate < 1 || codec.ch_layout.nb_channels < 1))
            return false;
    }
    return file.nb_streams > 0;
}

// Only local files in film formats: a downloaded file must not make the decoder open other addresses. A playlist would wait
// for more entries.
Owned<AVFormatContext, avformat_close_input> OpenFile(const std::string& file, std::string* fault = nullptr) {
    AVFormatContext* opened = nullptr;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    av_dict_set(&options, "format_whitelist", "mov,matroska,mpegts", 0);
    // The prefix keeps a name with a colon, such as a:b.mp4, from being read as protocol "a".
    int error = avformat_open_input(&opened, ("file:" + file).c_str(), nullptr, &options);
    av_dict_free(&options);
    // When opening fails, avformat_open_input has already freed the context, so there is nothing
    // to own. If a later step fails, `owned` closes the file.
    Owned<AVFormatContext, avformat_close_input> owned(error < 0 ? nullptr : opened);
    if (error >= 0 && !IsDescribed(*opened)) error = avformat_find_stream_info(opened, nullptr);
    if (error >= 0) return owned;
    if (fault) *fault = ErrorText(error);
    return nullptr;
}

constexpr int MAX_SIDE = 4096;

// One stream of a file, frame after frame.
class StreamReader {
public:
    // Any failure leaves m_Codec null. IsOpen is then false, Next reports the end and Seek does
    // nothing, so callers need no other error handling.
    StreamReader(const std::string& file, int stream)
        : m_File(OpenFile(file))
        , m_Index(stream) {
        if (!m_File || stream < 0 || unsigned(stream) >= m_File->nb_streams) return;
        for (unsigned i = 0; i < m_File->nb_streams; ++i)
            if (int(i) != stream) m_File->streams[i]->discard = AVDISCARD_ALL;
        const AVCodecParameters* parameters = Stream().codecpar;
        const AVCodec* codec = avcodec_find_decoder(parameters->codec_id);
        if (!codec) return;
        m_Codec.reset(avcodec_alloc_context3(codec));
        m_Codec->thread_count = 2;
        m_Codec->max_pixels = MAX_SIDE * MAX_SIDE; // also when the resolution changes midway
        if (avcodec_parameters_to_context(m_Codec.get(), parameters) < 0 ||
            avcodec_open2(m_Codec.get(), codec, nullptr) < 0)
            m_Codec.reset();
    }

    bool IsOpen() const { return m_Codec != nullptr; }
    const AVCodecContext& Codec() const { return *m_Codec; }

    // The next frame, or false at the end of what can be read.
    bool Next(AVFrame* frame) {
        if (!IsOpen()) return false;
        for (;;) {
            // The decoder is asked first and fed only when it has nothing to give, because one
            // packet may yield no frame or several. Errors other than the end just lead to the
            // next packet, so a damaged one is passed over.
            const int error = avcodec_receive_frame(m_Codec.get(), frame);
            if (error >= 0) return true;
            if (error == AVERROR_EOF) return false;
            if (av_read_frame(m_File.get(), m_Packet.get()) < 0) {
                // A failed read counts as the end of the file. The first time, the decoder is told
                // to drain; a second time there is nothing left to feed it, and without this
                // return the loop might not end.
                if (std::exchange(m_IsDraining, true)) return false;
                avcodec_send_packet(m_Codec.get(), nullptr); // the decoder gives what it still holds
            } else {
                if (m_Packet->stream_index == m_Index) avcodec_send_packet(m_Codec.get(), m_Packet.get());
                // av_read_frame hands over a reference each time. It is released for packets of
                // other streams too, or their memory would pile up.
                av_packet_unref(m_Packet.get());
            }
        }
    }
    // To the last keyframe before `seconds`.
    void Seek(double seconds) {
        if (!IsOpen()) return;
        // From seconds to the stream's own units: with a time base of 1/90000 and a start of 1800,
        // 2 s become 180000 + 1800 = 181800. TimeOf does the reverse.
        const auto time = int64_t(seconds / av_q2d(Stream().time_base)) + Start();
        if (av_seek_frame(m_File.get(), m_Index, time, AVSEEK_FLAG_BACKWARD) < 0)
            av_seek_frame(m_File.get(), m_Index, 0, AVSEEK_FLAG_BACKWARD | AVSEEK_FLAG_BYTE);
        // Drops frames from the old position and ends draining. Without it a decoder that had
        // reached its end would keep reporting the end.
        avcodec_flush_buffers(m_Codec.get());
        m_IsDraining = false;
    }
    double TimeOf(const AVFrame& frame) const {
        const int64_t time = frame.best_effort_timestamp;
        return time == AV_NOPTS_VALUE ? 0 : double(time - Start()) * av_q2d(Stream().time_base);
    }

private:
    AVStream& Stream() const { return *m_File->streams[m_Index]; }
    int64_t Start() const { return Stream().start_time == AV_NOPTS_VALUE ? 0 : Stream().start_time; }

    Owned<AVFormatContext, avformat_close_input> m_File;
    int m_Index;
    Owned<AVCodecContext, avcodec_free_context> m_Codec;
    Owned<AVPacket, av_packet_free> m_Packet{av_packet_alloc()};
    bool m_IsDraining = false;
};

// A film's sound track, read like any other sound.
class TrackReader final : public AudioReader {
public:
    TrackReader(const std::string& file, int stream, int channels, int frequency)
        : m_Stream(file, stream)
        , m_Channels(channels)
        , m_Frequency(frequency) {}

    int64_t Read(float* samples, int64_t frames) override {
        int64_t read = 0;
        while (read < frames) {
            if (m_Used == m_Decoded.size() && !Decode()) break;
            // m_Used and `count` are in single samples, `read` and `frames` in frames of one
            // sample per channel: 1024 stereo frames are 2048 samples. A decoded frame may leave
            // nothing to copy, in which case the loop decodes the next.
            const size_t count = std::min(m_Decoded.size() - m_Used, size_t((frames - read) * m_Channels));
            std::copy_n(m_Decoded.begin() + ptrdiff_t(m_Used), count, samples + read * m_Channels);
            m_Used += count;
            read += int64_t(count) / m_Channels;
        }
        return read;
    }
    void Seek(int64_t frame) override {
        // This lands at or before the wanted frame, often too early. m_Wanted tells Decode how
        // much to drop until it is reached.
        m_Stream.Seek(double(frame) / m_Frequency);
        m_Decoded.clear();
        m_Used = 0;
        m_Wanted = frame;
    }

private:
    // The sample format may change within a damaged or concatenated track. With fewer channels the old converter would read
    // out of bounds.
    bool Converts(const AVFrame& frame) const {
        return m_Converter && frame.format == m_Format && frame.sample_rate == m_Rate &&
               av_channel_layout_compare(&frame.ch_layout, &m_Layout) == 0;
    }
    bool MakeConverter(const AVFrame& frame) {
        AVChannelLayout target;
        av_channel_layout_default(&target, int(m_Channels));
        m_Format = frame.format;
        m_Rate = frame.sample_rate;
        // A copy, because the frame is reused for the next one while Converts still has to compare
        // with this layout.
        if (av_channel_layout_copy(&m_Layout, &frame.ch_layout) < 0) return false;
        SwrContext* made = nullptr;
        swr_alloc_set_opts2(&made, &target, AV_SAMPLE_FMT_FLT, m_Frequency, &m_Layout,
                            AVSampleFormat(m_Format), m_Rate, 0, nullptr);
        m_Converter.reset(made);
        if (made && swr_init(made) >= 0) return true;
        m_Converter.reset();
        return false;
    }
    bool Decode() {
        if (!m_Stream.Next(m_Frame.get())) return false;
        // Where the frame begins, counted in output frames. After a seek to 100000, one that
        // begins at 99328 with 1024 frames has 672 to skip, which is 1344 samples in stereo, and
        // 352 frames are kept.
        const int64_t place = std::llround(m_Stream.TimeOf(*m_Frame) * m_Frequency);
        if (!Converts(*m_Frame) && !MakeConverter(*m_Frame)) return false;
        // An upper limit that includes what the converter still holds from earlier input. The
        // buffer is cut to the real amount after the conversion.
        const int room = swr_get_out_samples(m_Converter.get(), m_Frame->nb_samples);
        m_Decoded.resize(size_t(std::max(room, 0)) * size_t(m_Channels));
        auto* target = reinterpret_cast<uint8_t*>(m_Decoded.data());
        const int made =
            swr_convert(m_Converter.get(), &target, room, const_cast<const uint8_t**>(m_Frame->extended_data),
                        m_Frame->nb_samples);
        m_Decoded.resize(size_t(std::max(made, 0)) * size_t(m_Channels));
        // After a seek, what comes before the wanted sample is skipped.
        m_Used =
            std::min(m_Decoded.size(), size_t(std::max<int64_t>(0, m_Wanted - place)) * size_t(m_Channels));
        // The target has been reached, so later frames aren't shortened. While whole frames are
        // being skipped, m_Wanted stays for the next one.
        if (m_Used < m_Decoded.size()) m_Wanted = 0;
        return true;
    }

    StreamReader m_Stream;
    int64_t m_Channels;
    int m_Frequency;
    Owned<AVFrame, av_frame_free> m_Frame{av_frame_alloc()};
    Owned<SwrContext, swr_free> m_Converter;
    int m_Format = -1, m_Rate = 0; // what it converts from
    AVChannelLayout m_Layout{};
    std::vector<float> m_Decoded;
    size_t m_Used = 0;
    int64_t m_Wanted = 0;
};

constexpr double FAR = 2; // seconds: seeking farther ahead is faster than decoding up to there

} // namespace

std::shared_ptr<Film> Film::LoadResource(const std::string& path) {
    const std::string file = Resources::FindFile("streaming/" + path + ".mp4");
    return file.empty() ? nullptr : Resources::Cached<Film>(path, [&] { return LoadFile(file); });
}

std::shared_ptr<Film> Film::LoadFile(const std::string& file) {
    av_log_set_level(AV_LOG_FATAL); // what matters is logged below
    std::string fault;
    const auto opened = OpenFile(file, &fault);
    // Negative when there is no video stream, and also when the file couldn't be opened; the
    // warning tells the two apart.
    const int picture =
        opened ? av_find_best_stream(opened.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0) : -1;
    if (picture < 0) {
        Log::Warning("Film " + file + ": " + (opened ? "no picture in it" : fault));
        return nullptr;
    }
    auto film = std::make_shared<Film>();
    const AVStream& stream = *opened->streams[picture];
    film->m_Name = std::filesystem::path(file).stem().string();
    film->m_File = file;
    film->m_Stream = picture;
    film->m_Width = stream.codecpar->width;
    film->m_Height = stream.codecpar->height;
    // The stream's length is in its time base, the file's in microseconds: 5000000 are 5 s. An
    // unknown length is negative in FFmpeg, so it is raised to 0 and rejected below.
    film->m_Length = stream.duration > 0 ? double(stream.duration) * av_q2d(stream.time_base)
                                         : double(std::max<int64_t>(opened->duration, 0)) / AV_TIME_BASE;
    film->m_FrameRate = stream.avg_frame_rate.num > 0 ? av_q2d(stream.avg_frame_rate) : 25;
    if (std::min(film->m_Width, film->m_Height) < 1 || std::max(film->m_Width, film->m_Height) > MAX_SIDE ||
        film->m_Length <= 0) {
        Log::Warning("Film " + file + ": its size or length is invalid");
        return nullptr;
    }
    for (unsigned i = 0; i < opened->nb_streams; ++i) {
        const AVStream& sound = *opened->streams[i];
        const int channels = sound.codecpar->ch_layout.nb_channels, frequency = sound.codecpar->sample_rate;
        if (sound.codecpar->codec_type != AVMEDIA_TYPE_AUDIO || channels < 1 || frequency < 1) continue;
        // A track that doesn't state its length is taken to be as long as the picture. At 48000
        // Hz, 2.5 s give 120000 frames.
        const double length =
            sound.duration > 0 ? double(sound.duration) * av_q2d(sound.time_base) : film->m_Length;
        const AVDictionaryEntry* language = av_dict_get(sound.metadata, "language", nullptr, 0);
        // The clip gets a function that makes a new reader, not a reader. It captures the path and
        // the numbers by value, so it works without the Film object.
        film->m_Tracks.push_back(
            {language ? language->value : "",
             std::make_shared<AudioClip>(
                 film->m_Name, AudioClip::Format{frequency, channels, std::llround(length * frequency)}, 0,
                 [=] { return std::make_unique<TrackReader>(file, int(i), channels, frequency); })});
    }
    return film;
}

// Decodes pictures by time. Keeps the current one and the next, whose time says how long the current one is shown.
class FilmDecoder {
public:
    FilmDecoder(const Film& film, glm::ivec2 size)
        : m_Width(size.x)
        , m_Height(size.y)
        , m_Stream(film.File(), film.m_Stream) {}

    // Decodes up to the picture of that time; true when the picture has changed. `isCancelled` cancels it.
    bool DecodeTo(double time, const std::atomic<bool>& isCancelled = false) {
        // Decoding runs forwards, so an earlier time needs a seek. At the end m_HasNext is false,
        // so a time beyond the film isn't "far" and doesn't cause a seek at each call.
        const bool isBehind = m_HasCurrent && time < m_Stream.TimeOf(*m_Current);
        const bool isFar = m_HasNext && time > m_Stream.TimeOf(*m_Next) + FAR;
        if (isBehind || isFar) {
            m_Stream.Seek(time);
            m_HasCurrent = m_HasNext = false;
            m_IsOver = false;
        }
        bool isNew = false;
        while (!m_IsOver && !isCancelled) {
            // The next frame stays decoded between calls, since it has to be known to tell whether
            // the current one is still due. At the end of the film the current picture remains.
            if (!m_HasNext && !(m_HasNext = m_Stream.Next(m_Next.get()))) {
                m_IsOver = true;
                break;
            }
            // With frames at 0.40, 0.44 and 0.48 and a time of 0.45, the one at 0.44 becomes
            // current and the one at 0.48 stops the loop. The small tolerance absorbs rounding.
            // Without a current frame the first is taken even if it begins later, so there is
            // something to show.
            if (m_HasCurrent && m_Stream.TimeOf(*m_Next) > time + 1e-4) break;
            std::swap(m_Current, m_Next);
            m_HasCurrent = isNew = true;
            m_HasNext = false;
        }
        return isNew;
    }
    double CurrentFrom() const { return m_Stream.TimeOf(*m_Current); }
    double NextFrom() const { return m_HasNext ? m_Stream.TimeOf(*m_Next) : 0; }
    bool IsOver() const { return m_IsOver; }
    bool HasPicture() const { return m_HasCurrent; }
    void CopyTo(Picture& picture) {
        if (!m_HasCurrent) return;
        // The converter may write beyond the end of a row, so it gets a padded buffer. Copying turns the rows upside down.
        if (!m_Converted->data[0]) {
            m_Converted->width = m_Width;
            m_Converted->height = m_Height;
            m_Converted->format = AV_PIX_FMT_RGBA;
            if (av_frame_get_buffer(m_Converted.get(), 64) < 0) return;
        }
        // sws_getCachedContext takes over the old converter: it returns it if the sizes and the
        // format still fit, otherwise it frees it and makes another. Hence release, which keeps
        // the old one from being freed twice.
        m_Converter.reset(sws_getCachedContext(m_Converter.release(), m_Current->width, m_Current->height,
                                               AVPixelFormat(m_Current->format), m_Width, m_Height,
                                               AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
        if (!m_Converter) return;
        sws_scale(m_Converter.get(), m_Current->data, m_Current->linesize, 0, m_Current->height,
                  m_Converted->data, m_Converted->linesize);
        picture.Width = m_Width;
        picture.Height = m_Height;
        picture.Pixels.resize(size_t(m_Width) * size_t(m_Height));
        // Rows are copied one by one because of their padding: 100 pixels are 400 bytes, but with
        // an alignment of 64 a row may take 448.
        for (int y = 0; y < m_Height; ++y)
            std::memcpy(&picture.Edit(0, y),
                        m_Converted->data[0] + ptrdiff_t(m_Height - 1 - y) * m_Converted->linesize[0],
                        size_t(m_Width) * sizeof(Color32));
    }

private:
    struct FreeConverter {
        void operator()(SwsContext* converter) const { sws_freeContext(converter); }
    };

    const int m_Width, m_Height;
    StreamReader m_Stream;
    Owned<AVFrame, av_frame_free> m_Current{av_frame_alloc()}, m_Next{av_frame_alloc()},
        m_Converted{av_frame_alloc()};
    std::unique_ptr<SwsContext, FreeConverter> m_Converter;
    bool m_HasCurrent = false, m_HasNext = false, m_IsOver = false;
};

bool Film::CanBeShown(const std::string& file) {
    const auto film = LoadFile(file);
    // Decodes the first picture, because a readable header doesn't prove that the codec is
    // supported. The size is irrelevant, as nothing is converted.
    return film && FilmDecoder(*film, {1, 1}).DecodeTo(0);
}

// Decodes ahead on a thread of its own. The game's thread says which time it shows, and takes the pictures that are ready.
class FilmPrefetcher {
public:
    FilmPrefetcher(std::shared_ptr<const Film> film, glm::ivec2 size)
        : m_Thread([this, size, film = std::move(film)] {
            // The thread shares ownership of the film. The flag is set last: once it is true, the
            // join in the destructor has practically nothing to wait for.
            Work(*film, size);
            m_HasEnded = true;
        }) {}
    ~FilmPrefetcher() {
        Stop();
        m_Thread.join();
    }

    // Destroys it without blocking, because its thread may be busy seeking: DeleteStopped deletes it once the thread has ended.
    static void StopAndDeleteLater(std::unique_ptr<FilmPrefetcher> film) {
        film->Stop();
        s_Stopping.push_back(std::move(film));
    }
    static void DeleteStopped() {
        std::erase_if(s_Stopping, [](const auto& film) { return film->m_HasEnded.load(); });
    }

    // Puts the picture of that time into `picture`; true when it has changed.
    bool Take(double time, Picture& picture) {
        const std::scoped_lock lock(m_Mutex);
        if (time < m_ShownFrom - ROUNDING) { // backwards: the pictures that are ready are of no use
            // The worker compares this counter with its own copy, so it notices the jump even
            // while decoding and discards a picture for the old time.
            ++m_Seeks;
            m_ShownFrom = m_KnownTo = NONE;
            m_Ready.clear();
        }
        m_Wanted = time;
        bool isNew = false;
        // Takes all pictures that are due and keeps the last, so a slow game skips some. After a
        // start or a seek the first one is taken whatever its time.
        while (!m_Ready.empty() && (m_ShownFrom == NONE || m_Ready.front().From <= time + ROUNDING)) {
            std::swap(picture, m_Ready.front().Image);
            // If the first picture begins at 0.08 and time 0 is wanted, 0 is stored. With 0.08,
            // the next call for time 0 would look like a step backwards and seek again.
            m_ShownFrom = std::min(m_Ready.front().From, time);
            m_Spare = std::move(m_Ready.front().Image);
            m_Ready.pop_front();
            isNew = true;
        }
        m_Changed.notify_one();
        return isNew;
    }
    eFilmPicture State() {
        const std::scoped_lock lock(m_Mutex);
        if (m_HasFailed) return eFilmPicture::FAILED;
        // If the next picture begins at 0.44, a wanted 0.42 is ready and 0.45 is still loading.
        // NONE lies below valid times, so after a seek it is loading.
        return m_Wanted < m_KnownTo ? eFilmPicture::READY : eFilmPicture::LOADING;
    }

private:
    static constexpr size_t AHEAD = 3;
    static constexpr double NONE = -1, ROUNDING = 1e-4;
    struct Ready {
        double From;
        Picture Image;
    };

    void Stop() {
        {
            const std::scoped_lock lock(m_Mutex);
            // Set under the lock, so that it can't fall between the worker's test and its wait,
            // where the notification would be lost.
            m_IsStopped = true;
        }
        m_Changed.notify_one();
    }
    void Work(const Film& film, glm::ivec2 size) {
        FilmDecoder decoder(film, size);
        uint64_t seeks = 0;
        while (true) {
            double time = 0;
            Picture picture;
            {
                std::unique_lock lock(m_Mutex);
                m_Changed.wait(lock, [&] {
                    // Sleeps while enough pictures are ready or the film is over; a seek or a stop
                    // wakes it even then. The decoder belongs to this thread, so it needs no lock.
                    return m_IsStopped || m_Seeks != seeks || (!decoder.IsOver() && m_Ready.size() < AHEAD);
                });
                if (m_IsStopped) return;
                // After a seek the wanted time counts, even if it lies earlier. Otherwise the next
                // picture follows, unless the game is already past it: with the next at 0.44 and
                // 0.60 wanted, it goes straight to 0.60.
                time = m_Seeks != seeks ? m_Wanted : std::max(m_Wanted, decoder.NextFrom());
                seeks = m_Seeks;
                std::swap(picture, m_Spare); // reuses its memory
            }
            // Runs without the lock, so that Take doesn't wait for decoding. A stop cancels it
            // between two frames.
            const bool isNew = decoder.DecodeTo(time, m_IsStopped);
            if (isNew) decoder.CopyTo(picture);
            const std::scoped_lock lock(m_Mutex);
            if (seeks != m_Seeks) continue;
            if (isNew) m_Ready.push_back({decoder.CurrentFrom(), std::move(picture)});
            // After the last picture nothing can replace it, so any later time is known as well.
            m_KnownTo = decoder.IsOver() ? std::numeric_limits<double>::infinity() : decoder.NextFrom();
            m_HasFailed = decoder.IsOver() && !decoder.HasPicture();
        }
    }

    std::mutex m_Mutex;
    std::condition_variable m_Changed;
    std::deque<Ready> m_Ready;
    Picture m_Spare;
    double m_Wanted = 0, m_ShownFrom = NONE;
    double m_KnownTo = NONE; // up to here it is known which picture to show
    bool m_HasFailed = false;
    uint64_t m_Seeks = 0;
    std::atomic<bool> m_IsStopped = false, m_HasEnded = false;
    inline static RuntimeScoped<std::vector<std::unique_ptr<FilmPrefetcher>>> s_Stopping;
    std::thread m_Thread; // the last member: starts after the others are initialised
};
FRAME_HOOK(END, FilmPrefetcher::DeleteStopped)

// Pictures are decoded no larger than the screen needs, which saves time and memory.
static glm::ivec2 SizeOf(const Film& film) {
    const Vector2 whole(film.Width(), film.Height()), screen(Screen::Width(), Screen::Height());
    // The larger ratio lets the picture cover the screen, and 1 is the limit because enlarging
    // adds no detail. A film of 1920 x 1080 on a screen of 1280 x 800 has ratios 0.667 and 0.741,
    // giving 1422 x 800.
    const Vector2 part = screen / whole;
    return glm::round(whole * std::min(std::max(part.x, part.y), 1.0f));
}

FilmTexture::FilmTexture(const std::shared_ptr<Film>& film, bool isAhead) {
    if (isAhead)
        m_Prefetcher = std::make_unique<FilmPrefetcher>(film, SizeOf(*film));
    else
        m_Decoder = std::make_unique<FilmDecoder>(*film, SizeOf(*film));
    m_Name = film->File();
    // The texture reports the film's full size, although the decoded picture may be smaller.
    m_Width = film->Width();
    m_Height = film->Height();
}

FilmTexture::~FilmTexture() {
    if (m_Prefetcher) FilmPrefetcher::StopAndDeleteLater(std::move(m_Prefetcher));
}

const Picture& FilmTexture::Pixels() {
    if (m_Prefetcher) {
        // Adds to the flag instead of replacing it: State may fetch a picture before Refresh does,
        // and that one still has to be uploaded. If none is ready, the previous picture stays,
        // which is empty at first.
        m_IsNew |= m_Prefetcher->Take(m_Time, m_Picture);
        return m_Picture;
    }
    if (m_Decoder->DecodeTo(m_Time)) {
        m_Decoder->CopyTo(m_Picture);
        m_IsNew = true;
    }
    return m_Picture;
}

eFilmPicture FilmTexture::State() {
    // Without a prefetcher one picture is enough to know the answer, so later calls don't decode.
    // If there is still none after trying, the film has failed.
    if (m_Prefetcher || m_Picture.IsEmpty()) Pixels(); // tells the decoder which time is wanted
    if (m_Prefetcher) return m_Prefetcher->State();
    return m_Picture.IsEmpty() ? eFilmPicture::FAILED : eFilmPicture::READY;
}

void FilmTexture::SetPixels(Picture) { throw InvalidOperation("the picture of a film can't be replaced"); }

void FilmTexture::Refresh() {
    const Picture& picture = Pixels();
    if (picture.IsEmpty()) return;
    // A new graphics context has lost the texture, so the picture is uploaded again even if it
    // hasn't changed.
    if (std::exchange(m_IsNew, false) || m_Context != Gpu::Context())
        Store(picture.Width, picture.Height, picture.Pixels.data());
}

} // namespace engine
