#pragma once
// Renders cameras into pictures, and keeps pictures as files in the data folder.
#include "engine/graphics/picture.h"

#include <memory>
#include <optional>

namespace engine {
class Camera;
class RenderTexture;
} // namespace engine

namespace Plumo::ImageManager {

inline constexpr engine::Color CLEAR_COLOR{0, 0, 0, 0};

// What the cameras see, drawn one over the other. With respectAspect the picture gets the cameras' aspect ratio.
engine::Picture RenderToTexture(const std::vector<engine::Camera*>& camerasToRender, int textureWidth,
                                int textureHeight, bool respectAspect = true);
// The same into an existing picture; unless it is cleared first, over its present content.
engine::Picture RenderToTexture(const std::vector<engine::Camera*>& camerasToRender,
                                const std::shared_ptr<engine::RenderTexture>& destination,
                                bool respectAspect = true, bool clearColourBuffer = true);

// These throw std::runtime_error when the file system refuses.
void SaveTextureToDisk(const std::string& directory, const std::string& filename,
                       const engine::Picture& texture); // PNG
std::optional<engine::Picture> LoadTextureFromDisk(const std::string& directory, const std::string& filename);
void DeleteFileFromDisk(const std::string& directory, const std::string& filename); // missing is fine
// The new folder must be there, a file of the new name must not.
void RenameFileFromDisk(const std::string& oldDirectory, const std::string& oldFilename,
                        const std::string& newDirectory, const std::string& newFilename);

} // namespace Plumo::ImageManager
