// Real pictures, drawn without a display and compared by their pixels. A unit of the world is a pixel here, and the
// world's origin the picture's middle.
#include "engine/camera.h"
#include "engine/device.h"
#include "engine/drawing.h"
#include "engine/particles.h"
#include "engine/render_texture.h"
#include "engine/renderer.h"
#include "engine/resources.h"
#include "engine/runtime.h"
#include "engine/scenes.h"
#include "engine/text_mesh.h"
#include "engine/window.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

using namespace engine;

namespace fs = std::filesystem;

namespace {

constexpr Color RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1}, BLACK{0, 0, 0, 1};

bool IsNear(Color32 a, Color32 b, int distance = 2) {
    return std::abs(a.r - b.r) <= distance && std::abs(a.g - b.g) <= distance && std::abs(a.b - b.b) <= distance &&
           std::abs(a.a - b.a) <= distance;
}

class DrawingTest : public testing::Test {
protected:
    DrawingTest() { Open(200, 100); }

    void Open(int width, int height) {
        ASSERT_TRUE(Window::Open({.Width = width, .Height = height, .IsVisible = false}));
        if (!m_Camera) m_Camera = &AddCamera("Camera");
        m_Camera->SetSize(float(height) / 2);
    }
    Camera& AddCamera(const char* name) {
        SceneObject& object = SceneObject::Create(name);
        object.SetPosition({0, 0, -100});
        return object.AddComponent<Camera>();
    }
    MeshRenderer& AddQuad(Vector3 place, Vector2 size, const Color& color) {
        SceneObject& object = SceneObject::Create("Quad");
        object.SetPosition(place);
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMesh(Mesh::CreateQuad(size));
        renderer.SetSharedMaterial(Material::Create());
        renderer.SetColor(color);
        return renderer;
    }
    // Of the world's point in a new picture.
    Color32 Look(float x, float y) { return At(Drawing::Capture(), x, y); }
    static Color32 At(const Picture& picture, float x, float y) {
        return picture.At(int(float(picture.Width) / 2 + x), int(float(picture.Height) / 2 + y));
    }
    void ExpectColor(float x, float y, const Color& expected, int distance = 2) {
        const Color32 seen = Look(x, y);
        EXPECT_TRUE(IsNear(seen, ToColor32(expected), distance))
            << "at " << x << ", " << y << ": " << int(seen.r) << " " << int(seen.g) << " " << int(seen.b);
    }

    Runtime m_Runtime;
    Camera* m_Camera = nullptr;
};

TEST_F(DrawingTest, Look) {
    Open(1024, 768);
    auto say = [&](const char* text, float y, float size, Color color = {}) -> TextMesh& {
        auto& object = SceneObject::Create("Text");
        object.SetPosition({-480, y, 0});
        auto& mesh = object.AddComponent<TextMesh>();
        mesh.SetText(text);
        mesh.SetCharacterSize(size);
        mesh.SetTextColor(color);
        return mesh;
    };
    say("Good night, Tobik! <b>Bold</b> <i>slanted</i> <color=#ffcc44>golden</color>", 370, 12);
    say("Bonne nuit, Éloïse – ¿Dónde está el osito?", 310, 10);
    say("おやすみなさい 晚安,小朋友 안녕히 주무세요", 260, 10);
    say("शुभ रात्रि क्षत्रिय  ราตรีสวัสดิ์", 210, 10);
    say("ליל טוב 123 לילה   تصبح على خير (2024)", 160, 10);
    say("Small text at 4 units, is it sharp? The quick brown fox.", 100, 4);
    say("Small text at 5 units, is it sharp? The quick brown fox.", 80, 5);
    auto& line = SceneObject::Create("Line").AddComponent<LineRenderer>();
    line.SetSharedMaterial(Material::Create());
    line.SetPoints({{-400, 0, 0}, {-200, 50, 0}, {0, -20, 0}, {100, 0, 0}, {110, -80, 0}});
    line.SetWidth(4, 24);
    line.SetColors(RED, GREEN);
    AddQuad({300, -200, 0}, {200, 100}, {0, 0.4f, 1, 0.5f}).Self().SetAngles({0, 0, 30});
    auto& burst = SceneObject::Create("Burst").AddComponent<ParticleBurst>();
    burst.SetSharedMaterial(Material::Create());
    burst.Emit(40);
    m_Runtime.RunFor(0.5);
    Drawing::Capture().Save("/tmp/rt/look.png");
}

} // namespace
