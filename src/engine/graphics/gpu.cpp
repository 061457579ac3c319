/*
 * Draws ranges of one uploaded index buffer with OpenGL ES. BeginContext comes first and leaves
 * the vertex array and both buffers bound, which Upload and Draw rely on. After that the order is
 * SetTarget, Upload, then Draw for each range. Programs are built when a shader is first drawn and
 * kept until EndContext. Colours are blended premultiplied unless a material chooses other
 * factors.
 */
#include "engine/graphics/gpu.h"

#include "engine/graphics/texture.h"
#include "engine/objects/log.h"

#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <string>
#include <unordered_map>

namespace engine {

namespace {

// The attribute locations must match those that BeginContext sets up. The tint is premultiplied
// here, before it is interpolated across the triangle.
constexpr const char* VERTEX_SHADER = R"(#version 300 es
layout(location = 0) in vec3 a_Position;
layout(location = 1) in vec2 a_Uv;
layout(location = 2) in vec2 a_Uv2;
layout(location = 3) in vec4 a_Tint;
uniform mat4 u_ViewProjection;
out highp vec3 v_World;
out highp vec2 v_Uv;
out highp vec2 v_Uv2;
out mediump vec4 v_Tint;
void main() {
    v_World = a_Position;
    v_Uv = a_Uv;
    v_Uv2 = a_Uv2;
    v_Tint = vec4(a_Tint.rgb * a_Tint.a, a_Tint.a);
    gl_Position = u_ViewProjection * vec4(a_Position, 1.0);
})";

// ProgramOf appends the uniforms of the shader's properties and a main function around its body,
// which can call Picture and has to set color. The version line must stay the very first of the
// source.
constexpr const char* FRAGMENT_HEAD = R"(#version 300 es
precision highp float;
in highp vec3 v_World;
in highp vec2 v_Uv;
in highp vec2 v_Uv2;
in mediump vec4 v_Tint;
uniform sampler2D _MainTex;
out vec4 color;
vec4 Picture() { return texture(_MainTex, v_Uv); }
)";

struct Program {
    GLuint Id = 0; // 0: the driver refused it
    GLint ViewProjection = -1;
    // In the order of Shader::Properties, textures included, since Draw uses one index for both.
    std::vector<GLint> Locations; // uniform locations of the shader's properties
};

struct State {
    uint32_t Context = 0;
    bool HasContext = false;
    std::unordered_map<const Shader*, Program> Programs;
    GLuint Array = 0, Vertices = 0, Indices = 0;
    std::span<const Gpu::Vertex> Uploaded; // valid only while it is drawn
    std::span<const uint32_t> UploadedIndices;
};

State& GetState() {
    static State& state = *new State; // outlives static textures
    return state;
}

// Doesn't check the result: a part that failed makes the link fail, and LogFaults then fetches its
// message.
GLuint Compile(GLenum kind, const std::string& source) {
    const GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    return shader;
}

// Logs why a program can't be used: a part that doesn't compile, or parts that don't link.
void LogFaults(std::string_view name, std::span<const GLuint> parts, GLuint program) {
    std::string faults;
    char log[1024] = "";
    for (const GLuint part : parts) {
        glGetShaderInfoLog(part, sizeof log, nullptr, log);
        faults += log;
    }
    glGetProgramInfoLog(program, sizeof log, nullptr, log);
    Log::Error("The graphics driver refuses the shader \"" + std::string(name) + "\": " + faults + log);
}

const Program& ProgramOf(const Shader& shader) {
    // The entry exists before anything is compiled, so a refused shader is remembered with Id 0.
    // It is neither compiled nor logged again in this context.
    const auto [entry, isNew] = GetState().Programs.try_emplace(&shader);
    Program& program = entry->second;
    if (!isNew) return program;

    std::string fragment = FRAGMENT_HEAD;
    for (const Shader::Property& property : shader.Properties()) {
        const char* type = property.Kind == Shader::eKind::TEXTURE ? "sampler2D "
                           : property.Kind == Shader::eKind::COLOR ? "vec4 "
                                                                   : "float ";
        fragment += "uniform " + std::string(type) + std::string(property.Name) + ";\n";
    }
    fragment += "void main() {\n" + std::string(shader.Body()) + "\n}\n";

    program.Id = glCreateProgram();
    const GLuint parts[] = {Compile(GL_VERTEX_SHADER, VERTEX_SHADER), Compile(GL_FRAGMENT_SHADER, fragment)};
    for (const GLuint part : parts) glAttachShader(program.Id, part);
    glLinkProgram(program.Id);
    GLint isLinked = 0;
    glGetProgramiv(program.Id, GL_LINK_STATUS, &isLinked);
    if (!isLinked) LogFaults(shader.Name(), parts, program.Id);
    // An attached shader is only marked for deletion here and goes with its program.
    for (const GLuint part : parts) glDeleteShader(part);
    if (!isLinked) {
        glDeleteProgram(program.Id);
        program.Id = 0;
        return program;
    }

    // Uniforms are set on the program in use, so this must come before glUniform1i. The program
    // remembers the texture units, and Draw only has to bind textures to them.
    glUseProgram(program.Id);
    glUniform1i(glGetUniformLocation(program.Id, "_MainTex"), 0);
    program.ViewProjection = glGetUniformLocation(program.Id, "u_ViewProjection");
    // Unit 0 is the main texture. The others get 1, 2 and so on in the order of the properties,
    // and Draw counts them in the same way.
    GLint unit = 1;
    for (const Shader::Property& property : shader.Properties()) {
        const GLint location = glGetUniformLocation(program.Id, std::string(property.Name).c_str());
        program.Locations.push_back(location);
        if (property.Kind == Shader::eKind::TEXTURE) glUniform1i(location, unit++);
    }
    return program;
}

// The shader itself. In place of one that the driver refuses, the plain one draws the picture without the effect; null where
// that makes no sense, because the picture is only one of several that the shader combines.
const Shader* FindUsable(const Shader& shader) {
    if (ProgramOf(shader).Id) return &shader;
    const bool combinesPictures = std::ranges::any_of(
        shader.Properties(), [](const auto& property) { return property.Kind == Shader::eKind::TEXTURE; });
    // When the plain shader itself is the one refused, the result is null too.
    const Shader* plain = Shader::Find("Sprite").get();
    return !combinesPictures && ProgramOf(*plain).Id ? plain : nullptr;
}

GLenum BlendFactor(int factor) {
    constexpr GLenum FACTORS[] = {
        GL_ZERO, GL_ONE, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_DST_COLOR, GL_ONE_MINUS_DST_ALPHA};
    // A number outside the table counts as GL_ONE; 3, for example, is GL_ONE_MINUS_SRC_ALPHA.
    return factor >= 0 && factor < int(std::size(FACTORS)) ? FACTORS[factor] : GL_ONE;
}

// For opaque backdrops, which are large and have few vertices: drawing them without blending is faster.
bool AreTintsOpaque(std::span<const uint32_t> indices) {
    // Four quads of six indices. Longer ranges are blended without a look at their tints, which
    // keeps this check cheap.
    constexpr size_t FEW = 24;
    return indices.size() <= FEW &&
           std::ranges::all_of(indices, [](uint32_t i) { return GetState().Uploaded[i].Tint.a == 255; });
}

} // namespace

void Gpu::BeginContext() {
    State& state = GetState();
    // Counted up and never reset, so that textures can tell that their names belong to an earlier
    // context.
    ++state.Context;
    state.HasContext = true;
    glGenVertexArrays(1, &state.Array);
    // Bound before the buffers, because the vertex array records the index buffer and the
    // attributes. Each attribute in turn records the vertex buffer bound at that moment.
    glBindVertexArray(state.Array);
    glGenBuffers(1, &state.Vertices);
    glGenBuffers(1, &state.Indices);
    glBindBuffer(GL_ARRAY_BUFFER, state.Vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, state.Indices);
    const auto attribute = [](GLuint index, GLint size, GLenum type, bool isNormalised, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, type, isNormalised, sizeof(Vertex),
                              reinterpret_cast<void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(Vertex, Position));
    attribute(1, 2, GL_FLOAT, false, offsetof(Vertex, TextureCoordinate));
    attribute(2, 2, GL_FLOAT, false, offsetof(Vertex, Uv2));
    // Normalised: a byte of 255 reaches the shader as 1.0.
    attribute(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, Tint));
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_DITHER);
}

void Gpu::EndContext() {
    GetState().HasContext = false;
    GetState().Programs.clear(); // they go with the context
}

uint32_t Gpu::Context() { return GetState().HasContext ? GetState().Context : 0; }

void Gpu::SetTarget(uint32_t buffer, const Rect& pixels, const Rect& scissor) {
    const auto set = [](void (*call)(GLint, GLint, GLsizei, GLsizei), const Rect& rect) {
        // Rounds the edges and not the size, so that adjoining rectangles meet. With x = 0.4 and a
        // width of 10.2 the right edge 10.6 becomes 11, just where a neighbour that starts at 10.6
        // begins.
        const GLint x = GLint(std::lround(rect.x)), y = GLint(std::lround(rect.y));
        const GLsizei width = GLsizei(std::lround(rect.x + rect.width)) - x;
        const GLsizei height = GLsizei(std::lround(rect.y + rect.height)) - y;
        // OpenGL rejects negative sizes, and leaves the old rectangle in force.
        call(x, y, std::max(width, 0), std::max(height, 0));
    };
    glBindFramebuffer(GL_FRAMEBUFFER, buffer);
    set(glViewport, pixels);
    set(glScissor, scissor);
}

void Gpu::Clear(const Color& color) {
    glClearColor(color.r, color.g, color.b, color.a);
    // The colour mask applies here as well: after SetStencil with WRITE this changes no colours.
    glClear(GL_COLOR_BUFFER_BIT);
}

void Gpu::Upload(std::span<const Vertex> vertices, std::span<const uint32_t> indices) {
    // Only the spans are kept, for AreTintsOpaque. The caller's arrays must stay unchanged until
    // the last Draw of this upload.
    GetState().Uploaded = vertices;
    GetState().UploadedIndices = indices;
    // New storage each time: the driver may still be reading the old.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(), GL_STREAM_DRAW);
}

void Gpu::Draw(const Material& material, Texture* mainTexture, const Matrix& viewProjection, size_t first,
               size_t count) {
    const Shader* usable = FindUsable(*material.GetShader());
    if (!usable) return;
    const Shader& shader = *usable;
    const Program& program = ProgramOf(shader);
    bool isComplete = true;
    const auto bind = [&](GLuint unit, Texture* texture) {
        // White takes the place of a texture that isn't set. An id of 0 doesn't end the loop
        // below, so Bind is still called on the remaining textures before Draw gives up.
        const uint32_t id = (texture ? *texture : *Texture::White()).Bind();
        isComplete &= id != 0;
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, id);
    };

    glUseProgram(program.Id);
    glUniformMatrix4fv(program.ViewProjection, 1, GL_FALSE, glm::value_ptr(viewProjection));
    bind(0, mainTexture);
    GLuint unit = 1;
    // The usual factors for premultiplied colours, kept unless the shader has the two blend
    // properties. Those set the blend state and not a uniform.
    GLenum source = GL_ONE, target = GL_ONE_MINUS_SRC_ALPHA;
    for (size_t i = 0; i < shader.Properties().size(); ++i) {
        const Shader::Property& property = shader.Properties()[i];
        if (property.Kind == Shader::eKind::TEXTURE) {
            bind(unit++, material.GetTexture(property.Name).get());
            continue;
        }
        const Vector4 value = material.Find(property.Name);
        if (property.Name == "_SrcBlend")
            source = BlendFactor(int(value.x));
        else if (property.Name == "_DstBlend")
            target = BlendFactor(int(value.x));
        else if (property.Kind == Shader::eKind::COLOR)
            glUniform4fv(program.Locations[i], 1, glm::value_ptr(value));
        else
            glUniform1f(program.Locations[i], value.x);
    }
    if (!isComplete) return;
    // Blending can be left out only if nothing could show through: the shader, the picture and
    // each tint must be opaque. A caller's range must lie within the uploaded indices.
    const bool isOpaque = shader.IsPlain() &&
                          (mainTexture ? mainTexture : Texture::White().get())->IsOpaque() &&
                          AreTintsOpaque(GetState().UploadedIndices.subspan(first, count));
    if (isOpaque) glDisable(GL_BLEND);
    glBlendFunc(source, target);
    glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(first * sizeof(uint32_t)));
    // Other draw calls expect blending to be on, as BeginContext left it.
    if (isOpaque) glEnable(GL_BLEND);
}

// Works on the target of the last SetTarget, and clears only within its scissor rectangle.
void Gpu::ClearStencil() {
    GLint buffer = 0, kind = GL_NONE, box[4];
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &buffer);
    if (buffer) // the window has a stencil buffer
        glGetFramebufferAttachmentParameteriv(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT,
                                              GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE, &kind);
    if (buffer && kind == GL_NONE) {
        GLuint stencil = 0;
        glGetIntegerv(GL_SCISSOR_BOX, box);
        glGenRenderbuffers(1, &stencil);
        glBindRenderbuffer(GL_RENDERBUFFER, stencil);
        // The storage starts at the buffer's corner and reaches to the far edges of the scissor
        // rectangle: x = 10 and a width of 100 need 110 columns.
        glRenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, box[0] + box[2], box[1] + box[3]);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil);
        // Deleting a renderbuffer detaches it from the bound frame buffer, so another one has to
        // be bound meanwhile.
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glDeleteRenderbuffers(1, &stencil); // the frame buffer keeps it alive
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(buffer));
    }
    glClearStencil(0);
    glClear(GL_STENCIL_BUFFER_BIT);
}

void Gpu::SetStencil(int depth, eStencil mode) {
    const bool isMask = mode == eStencil::WRITE;
    depth > 0 ? glEnable(GL_STENCIL_TEST) : glDisable(GL_STENCIL_TEST);
    // A mask of depth 2 passes only where the stencil is 1 and raises it to 2; TEST with 2 then
    // shows just those pixels. Where triangles of one mask overlap, the second no longer finds 1,
    // so nothing is counted twice.
    glStencilFunc(GL_EQUAL, isMask ? depth - 1 : depth, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, isMask ? GL_INCR : GL_KEEP);
    // Painting stays off after WRITE until a call with TEST turns it on again.
    const GLboolean paints = !isMask;
    glColorMask(paints, paints, paints, paints);
}

void Gpu::Copy(uint32_t buffer, const Rect& pixels) {
    const GLint x = GLint(std::lround(pixels.x)), y = GLint(std::lround(pixels.y));
    const GLint width = GLint(std::lround(pixels.width)), height = GLint(std::lround(pixels.height));
    // Only the source is bound, so the target of SetTarget stays. Both rectangles have the same
    // size, and the pixels are copied without scaling.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, buffer);
    glBlitFramebuffer(x, y, x + width, y + height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Gpu::ReadPixels(uint32_t buffer, Picture& into) {
    // The buffer stays bound, so SetTarget must be called before drawing elsewhere. The picture's
    // pixels must already have room for width x height x 4 bytes.
    glBindFramebuffer(GL_FRAMEBUFFER, buffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, into.Width, into.Height, GL_RGBA, GL_UNSIGNED_BYTE, into.Pixels.data());
}

} // namespace engine
