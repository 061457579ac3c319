/*
 * Textures that are drawn into and can outlast their graphics context. Target makes the
 * framebuffer when it is first needed in a context and fills it with the pixels last read back or,
 * without current ones, the last clear colour. Clear and DrawQuads make the read-back pixels
 * outdated; Pixels fetches them anew. To carry drawings over to a new context, ReadBackAll has to
 * run while the old one is still current.
 */
#include "engine/graphics/render_texture.h"

#include "engine/graphics/gpu.h"
#include "engine/graphics/pending_textures.h"
#include "engine/graphics/window.h"
#include "engine/objects/errors.h"

#include <GLES3/gl3.h>

namespace engine {

static std::vector<RenderTexture*>& Instances() {
    static auto& list = *new std::vector<RenderTexture*>; // outlives static members
    return list;
}

RenderTexture::RenderTexture() { Instances().push_back(this); }

void RenderTexture::ReadBackAll() {
    for (RenderTexture* texture : Instances())
        if (texture->m_Buffer && texture->m_Context == Gpu::Context()) texture->Pixels();
}

std::shared_ptr<RenderTexture> RenderTexture::Create(int width, int height) {
    if (width < 1 || height < 1) throw ArgumentOutOfRange("size of a render texture");
    // Takes nothing from the GPU yet, so it also works without a window; Target does that later.
    std::shared_ptr<RenderTexture> texture(new RenderTexture);
    texture->m_Width = width;
    texture->m_Height = height;
    return texture;
}

RenderTexture::~RenderTexture() {
    std::erase(Instances(), this);
    // Framebuffer numbers belong to one context: in another, the same number may be a different
    // texture's buffer.
    if (m_Buffer && m_Context == Gpu::Context()) glDeleteFramebuffers(1, &m_Buffer);
}

uint32_t RenderTexture::Target() {
    if (m_Buffer && m_Context == Gpu::Context()) return m_Buffer;
    // In a new context only the pixels that were read back can be restored.
    Store(m_Width, m_Height, m_IsReadBack ? m_ReadBack.Pixels.data() : nullptr);
    glGenFramebuffers(1, &m_Buffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_Buffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_Id, 0);
    // Without pixels to restore, the new storage has undefined content.
    if (!m_IsReadBack) {
        Gpu::SetTarget(m_Buffer, {0, 0, float(m_Width), float(m_Height)});
        Gpu::Clear(m_Cleared);
    }
    return m_Buffer;
}

void RenderTexture::Refresh() {
    if (m_Buffer && m_Context == Gpu::Context()) return;
    // Called while another target is bound, which is restored afterwards.
    GLint buffer = 0, viewport[4], scissor[4];
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &buffer);
    glGetIntegerv(GL_VIEWPORT, viewport);
    glGetIntegerv(GL_SCISSOR_BOX, scissor);
    // This binds the texture's own framebuffer and may change the viewport and scissor; without
    // the lines below, the caller's next draw would go to the wrong target.
    Target();
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(buffer));
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    glScissor(scissor[0], scissor[1], scissor[2], scissor[3]);
}

void RenderTexture::Clear(const Color& premultiplied) {
    // Remembered even when nothing can be drawn: Pixels then returns this colour, and Target
    // begins with it later.
    m_Cleared = premultiplied;
    m_IsReadBack = false;
    if (!Window::CanDraw()) return;
    Gpu::SetTarget(Target(), {0, 0, float(m_Width), float(m_Height)});
    Gpu::Clear(premultiplied);
}

void RenderTexture::DrawQuads(const Material& material, std::span<const QuadCorner> corners) {
    if (corners.size() % 4) throw ArgumentError("a quad has four corners");
    if (corners.empty() || !Window::CanDraw()) return;
    const PendingTextures::WaitScope waitForTextures;
    // Static only to reuse their memory from call to call, hence the clearing.
    static std::vector<Gpu::Vertex> vertices;
    static std::vector<uint32_t> indices;
    vertices.clear();
    indices.clear();
    const Color32 tint = ToColor32(material.MainColor());
    for (const QuadCorner& corner : corners)
        vertices.push_back(
            {Vector3(corner.Position, 0), corner.TextureCoordinate, corner.TextureCoordinate, tint});
    // The second quad begins at 4 and gives 4, 5, 6, 4, 6, 7.
    for (uint32_t i = 0; i < corners.size(); i += 4)
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(i + corner);

    const float width = float(m_Width), height = float(m_Height);
    // Maps pixels from the bottom left to the range -1 to 1: with a width of 200, x = 0 becomes
    // -1, 100 becomes 0 and 200 becomes 1.
    Matrix pixels(1);
    pixels[0][0] = 2 / width;
    pixels[1][1] = 2 / height;
    pixels[3] = {-1, -1, 0, 1};
    Gpu::SetTarget(Target(), {0, 0, width, height});
    Gpu::Upload(vertices, indices);
    Gpu::Draw(material, material.MainTexture().get(), pixels, 0, indices.size());
    // Only after Target, which in a new context restores the read-back pixels for the quads to be
    // drawn over. Reset earlier, it would begin with the clear colour and lose them.
    m_IsReadBack = false;
}

const Picture& RenderTexture::Pixels() {
    if (m_IsReadBack) return m_ReadBack;
    if (m_ReadBack.IsEmpty()) m_ReadBack = Picture(m_Width, m_Height);
    if (Window::CanDraw())
        Gpu::ReadPixels(Target(), m_ReadBack);
    else
        std::fill(m_ReadBack.Pixels.begin(), m_ReadBack.Pixels.end(), ToColor32(m_Cleared));
    // Until the next Clear or DrawQuads, further calls return this copy without asking the GPU,
    // and Target can restore from it.
    m_IsReadBack = true;
    return m_ReadBack;
}

void RenderTexture::SetPixels(Picture) { throw NotSupported("a render texture is drawn into"); }

} // namespace engine
