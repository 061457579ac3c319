/*
 * Lets a list of cameras draw one after another into a render texture and returns its pixels, and
 * stores pictures on disk. The overload that takes a width and height makes a new texture and
 * hands it to the other one. The disk functions first turn folder and file name into one checked
 * path through FullPath, which throws before anything on disk is changed.
 */
#include "presentation/screen/image_manager.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/render_texture.h"
#include "engine/host/files.h"

#include <stdexcept>

namespace Plumo {

using namespace engine;

Picture ImageManager::RenderToTexture(const std::vector<Camera*>& camerasToRender, int textureWidth,
                                      int textureHeight, bool respectAspect) {
    return RenderToTexture(camerasToRender, RenderTexture::Create(textureWidth, textureHeight),
                           respectAspect);
}

Picture ImageManager::RenderToTexture(const std::vector<Camera*>& camerasToRender,
                                      const std::shared_ptr<RenderTexture>& destination, bool respectAspect,
                                      bool clearColourBuffer) {
    // Clears once, before the loop: clearing for each camera would wipe out what the cameras
    // before it had drawn.
    if (clearColourBuffer && !camerasToRender.empty()) destination->Clear(CLEAR_COLOR);
    for (Camera* camera : camerasToRender) {
        // A texture of 1024 x 512 gives the camera an aspect ratio of 2.
        if (respectAspect) camera->SetAspect(float(destination->Width()) / float(destination->Height()));
        // Kept so that the camera draws to its former target again after this one picture.
        const auto before = camera->Target();
        camera->SetTarget(destination);
        camera->Render();
        camera->SetTarget(before);
    }
    return destination->Pixels();
}

// File names may come from outside the game: paths that leave the data folder are refused.
static std::string FullPath(const std::string& directory, const std::string& filename) {
    const std::string path = Files::ResolvePath(directory + "/" + filename);
    if (path.empty()) throw std::runtime_error("\"" + filename + "\" is outside the data folder");
    return path;
}

void ImageManager::SaveTextureToDisk(const std::string& directory, const std::string& filename,
                                     const Picture& texture) {
    // Comes before MakeFolder, so that a refused name leaves no new folder behind.
    const std::string path = FullPath(directory, filename);
    Files::MakeFolder(directory);
    texture.Save(path);
}

std::optional<Picture> ImageManager::LoadTextureFromDisk(const std::string& directory,
                                                         const std::string& filename) {
    const std::string path = FullPath(directory, filename);
    // A missing file is an ordinary result, nullopt, and not an exception.
    return Files::Exists(path) ? std::optional(Picture::Load(path)) : std::nullopt;
}

void ImageManager::DeleteFileFromDisk(const std::string& directory, const std::string& filename) {
    Files::Delete(FullPath(directory, filename));
}

void ImageManager::RenameFileFromDisk(const std::string& oldDirectory, const std::string& oldFilename,
                                      const std::string& newDirectory, const std::string& newFilename) {
    const std::string from = FullPath(oldDirectory, oldFilename), to = FullPath(newDirectory, newFilename);
    if (!Files::Exists(from)) return;
    // Checked from left to right, so Move is tried only when the new name is free and its folder
    // exists.
    if (Files::Exists(to) || !Files::Exists(newDirectory) || !Files::Move(from, to))
        throw std::runtime_error("\"" + oldFilename + "\" can't become \"" + newFilename + "\"");
}

} // namespace Plumo
