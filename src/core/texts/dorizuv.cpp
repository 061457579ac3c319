#include "core/texts/dorizuv.h"

#include "engine/objects/log.h"

namespace Plumo {

void Dorizuv::Log(std::string_view, std::string_view message) { engine::Log::Info(message); }
void Dorizuv::LogWarning(std::string_view, std::string_view message) { engine::Log::Warning(message); }
void Dorizuv::LogError(std::string_view, std::string_view message) { engine::Log::Error(message); }
void Dorizuv::LogException(std::string_view, std::string_view message) {
    engine::Log::Write(engine::eLogLevel::EXCEPTION, message);
}
void Dorizuv::LogException(std::string_view tags, const std::exception& exception) {
    LogException(tags, exception.what());
}

} // namespace Plumo
