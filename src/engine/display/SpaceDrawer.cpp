#include "engine/display/SpaceDrawer.h"

#include <OgreHardwarePixelBuffer.h>
#include <OgreRenderTexture.h>
#include <OgreTextureManager.h>
#include <OgreViewport.h>
#include <algorithm>

#include "engine/display/GraphicsTextures.h"
#include "engine/display/InterfaceDrawer.h"
#include "engine/display/ParticleCloud.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Transform.h"
#include "engine/space/Animator.h"
#include "engine/space/Camera.h"
#include "engine/space/Lights.h"
#include "engine/space/MeshRenderer.h"
#include "engine/space/ParticleSystem.h"

namespace tovrik {

static constexpr int ShadowMapSide = 768;

static Ogre::Matrix4 MatrixOf(const Frame3D& f) {
    return {f.x.x, f.y.x, f.z.x, f.origin.x, f.x.y, f.y.y, f.z.y, f.origin.y,
            f.x.z, f.y.z, f.z.z, f.origin.z, 0,     0,     0,     1};
}

// From the world to what an eye sees that looks along +Z: OGRE's looks along -Z.
static Ogre::Affine3 ViewFrom(const Frame3D& eye) {
    const Vec3 x = eye.x.Normalised(), y = eye.y.Normalised(), z = -eye.z.Normalised(), p = eye.origin;
    return {x.x, x.y, x.z, -Dot(x, p), y.x, y.y, y.z, -Dot(y, p), z.x, z.y, z.z, -Dot(z, p)};
}

static Ogre::Matrix4 Perspective(const Camera& camera) {
    const Box view = camera.View();
    const Vec2 size = view.Size(), twiceMiddle = view.min + view.max;
    const float near = camera.nearest, far = std::max(camera.farthest, near * 1.01f);
    Ogre::Matrix4 projection = Ogre::Matrix4::ZERO;
    projection[0][0] = 2 / size.x;
    projection[0][2] = twiceMiddle.x / size.x;
    projection[1][1] = 2 / size.y;
    projection[1][2] = twiceMiddle.y / size.y;
    projection[2][2] = (far + near) / (near - far);
    projection[2][3] = 2 * far * near / (near - far);
    projection[3][2] = -1;
    return projection;
}

static Ogre::ColourValue ColourValueOf(Colour c) { return Ogre::ColourValue(c.r, c.g, c.b, c.a); }

// ---- Surfaces ----

struct SpaceDrawer::Surface {
    Shape shape;
    Ogre::Pass *main = nullptr, *outline = nullptr, *shadow = nullptr;
    bool isTransparent = false;
    std::uint32_t layerBit = 0;
    Vec3 centre;
    float radius = 0;
};

SpaceDrawer::SpaceDrawer(GraphicsTextures& t, InterfaceDrawer& i)
    : textures(t),
      interfaceDrawer(i),
      shadowMap(Ogre::TextureManager::getSingleton().createManual("ShadowMap", "General", Ogre::TEX_TYPE_2D,
                                                                  ShadowMapSide, ShadowMapSide, 0, Ogre::PF_DEPTH16,
                                                                  Ogre::TU_RENDERTARGET)),
      looks(shadowMap) {
    Ogre::RenderTarget* map = shadowMap->getBuffer()->getRenderTarget();
    map->setAutoUpdated(false);
    Ogre::Viewport* view = shadows.ShowOn(map, SceneOrder);
    view->setClearEveryFrame(true, Ogre::FBT_DEPTH);
}

SpaceDrawer::~SpaceDrawer() = default;

void SpaceDrawer::ShowOn(Ogre::RenderTarget* newTarget) {
    target = newTarget;
    viewport = target->hasViewportWithZOrder(SceneOrder) ? target->getViewportByZOrder(SceneOrder)
                                                         : main.ShowOn(target, SceneOrder);
    viewport->setClearEveryFrame(true);
}

void SpaceDrawer::UpdateSurfaces() {
    surfaceCount = 0;
    for (const MeshRenderer* renderer : MeshRenderer::AllEnabled())
        for (std::size_t place = 0; place < renderer->MaterialCount(); ++place) {
            if (surfaceCount == surfaces.size()) surfaces.push_back(std::make_unique<Surface>());
            UpdateSurface(*renderer, place, *surfaces[surfaceCount++]);
        }
}

static void SetPlaces(const MeshRenderer& renderer, std::vector<Ogre::Matrix4>& places) {
    const Frame3D& node = renderer.node->Transform().World();
    const Animator* animator = renderer.MovedBy();
    places.assign(renderer.GetMesh()->hasBones ? Skeleton::Most : 1, MatrixOf(node));  // at rest
    if (!animator) return;
    const std::vector<Frame3D>& skins = animator->CurrentPose().Skins();
    for (std::size_t bone = 0; bone < skins.size(); ++bone) places[bone] = MatrixOf(node.Nest(skins[bone]));
}

static void SetValues(const MaterialLevels& from, ShaderValues& to) {
    struct Known {
        const char* name;
        Colour otherwise;  // a number in its r
        std::uint32_t number = ShaderValues::NumberOf(name);
    };
    constexpr Colour nothing{0, 0, 0, 0};
    static const Known colours[]{{"Colour", {}}, {"OutlineColour", nothing}};
    static const Known numbers[]{{"Grey", nothing}, {"Glow", nothing}, {"OutlineWidth", {}}};
    to.Clear();
    for (const auto& [name, otherwise, number] : colours) {
        const Colour value = from.Get(name, otherwise);
        to.Set(number, std::array{value.r, value.g, value.b, value.a});
    }
    for (const auto& [name, otherwise, number] : numbers) to.Set(number, std::array{from.Get(name, otherwise.r)});
}

// Tells the shader how places in a picture lead into the texture, which may hold a part of it.
SurfacePictures SpaceDrawer::FindPictures(const MaterialLevels& from, const Box& seen, ShaderValues& to) {
    struct Known {
        const char *name, *offset;
        std::uint32_t place;
    };
    static const Known known[]{{"Picture", "PictureOffset", ShaderValues::NumberOf("PicturePlace")},
                               {"Picture2", "Picture2Offset", ShaderValues::NumberOf("Picture2Place")},
                               {"Picture3", "Picture3Offset", ShaderValues::NumberOf("Picture3Place")}};
    SurfacePictures pictures;
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const auto& [name, offset, place] = known[i];
        const auto pixels = from.Get(name, std::shared_ptr<const Pixels>());
        if (!pixels) continue;
        const Colour moved = from.Get(offset, Colour{0, 0, 0, 0});
        const Vec2 by{moved.r, moved.g};
        const auto [texture, part] = textures.Find(pixels, {seen.min + by, seen.max + by});
        const Vec2 size = part.Size();
        to.Set(place, std::array{(by.x - part.min.x) / size.x, (by.y - part.min.y) / size.y, 1 / size.x, 1 / size.y});
        pictures[i] = texture;
    }
    return pictures;
}

void SpaceDrawer::UpdateSurface(const MeshRenderer& renderer, std::size_t place, Surface& surface) {
    const Material& material = renderer.CurrentMaterial(place);
    const MaterialLevels values = renderer.Values(place);
    GraphicsMesh& mesh = meshes.Find(renderer.GetMesh());
    if (place >= mesh.parts.size()) {
        surface.main = surface.outline = surface.shadow = nullptr;
        return;
    }
    surface.shape.ShowTriangles(&mesh.vertices, mesh.parts[place].get());
    SetPlaces(renderer, surface.shape.places);
    SetValues(values, surface.shape.values);
    const SurfacePictures pictures = FindPictures(values, mesh.seen[place], surface.shape.values);

    surface.isTransparent =
        material.kind == MaterialKind::Face || (material.isTransparent && material.kind != MaterialKind::Toon);
    const bool isShaded = material.kind == MaterialKind::Toon || material.kind == MaterialKind::Face;
    SurfaceLook look{.kind = material.kind,
                     .hasBones = renderer.GetMesh()->hasBones,
                     .isTransparent = surface.isTransparent,
                     .seesBothSides = material.seesBothSides,
                     .isShadowed = renderer.receivesShadow && material.kind == MaterialKind::Toon,
                     .hasLamps = isShaded && !PointLight::AllEnabled().empty()};
    surface.main = material.IsPassEnabled("Main") ? looks.Find(look, pictures) : nullptr;
    look.isShadowed = look.hasLamps = false;
    look.use = SurfaceLook::Use::Outline;
    surface.outline = material.IsPassEnabled("Outline") ? looks.Find(look, pictures) : nullptr;
    const bool castsShadow = renderer.castsShadow && !surface.isTransparent;
    look = {.use = SurfaceLook::Use::Shadow, .hasBones = look.hasBones};
    surface.shadow = castsShadow ? looks.Find(look) : nullptr;
    surface.layerBit = std::uint32_t(1) << renderer.node->Layer();
    const Bounds bounds = renderer.WorldBounds();
    surface.centre = bounds.Centre();
    surface.radius = bounds.Size().Length() / 2;
}

// ---- Lights and shadows ----

static void SetLights(ShaderValues& values, Vec3 eye) {
    const Surroundings* around = Surroundings::FirstEnabled();
    const Colour ambient = around ? around->ambient : Surroundings::UsualAmbient;
    values.Set("Ambient", ambient.r, ambient.g, ambient.b);

    if (const DirectionalLight* light = DirectionalLight::FirstEnabled()) {
        const Vec3 towards = -light->node->Transform().Forward();
        const Colour& c = light->colour;
        values.Set("LightDirection", towards.x, towards.y, towards.z);
        values.Set("LightColour", c.r * light->intensity, c.g * light->intensity, c.b * light->intensity,
                   std::min(light->intensity, 1.0f));
        values.Set("ShadowStrength", light->shadowStrength);
    }

    static std::vector<const PointLight*> lights;
    lights.assign(PointLight::AllEnabled().begin(), PointLight::AllEnabled().end());
    std::ranges::sort(lights, {}, [eye](const PointLight* light) {
        return (light->node->Transform().WorldPosition() - eye).LengthSquared();
    });
    std::array<float, 16> places{}, colours{};  // a column for each light
    for (std::size_t i = 0; i < std::min<std::size_t>(lights.size(), PointLight::Most); ++i) {
        const Vec3 p = lights[i]->node->Transform().WorldPosition();
        const Colour& c = lights[i]->colour;
        const float k = lights[i]->intensity, perMetre = 1 / std::max(lights[i]->range, 0.001f);
        const float place[4]{p.x, p.y, p.z, perMetre}, colour[3]{c.r * k, c.g * k, c.b * k};
        for (std::size_t row = 0; row < 4; ++row) places[row * 4 + i] = place[row];
        for (std::size_t row = 0; row < 3; ++row) colours[row * 4 + i] = colour[row];
    }
    values.Set("PointPlaces", places);
    values.Set("PointColours", colours);
}

static void SetFog(ShaderValues& values) {
    const Surroundings* around = Surroundings::FirstEnabled();
    if (!around || !around->fog.isOn) return;
    const auto& fog = around->fog;
    values.Set("FogColour", fog.colour.r, fog.colour.g, fog.colour.b);
    values.Set("FogRange", fog.start, 1 / std::max(fog.end - fog.start, 0.001f));
}

// The light sees a box that holds all that casts a shadow.
void SpaceDrawer::UpdateShadows() {
    shadows.Clear();
    const DirectionalLight* light = DirectionalLight::FirstEnabled();
    if (!light || light->shadowStrength <= 0) return;
    Frame3D eye = light->node->Transform().World();
    eye = {eye.x.Normalised(), eye.y.Normalised(), eye.z.Normalised(), {}};
    const Frame3D toLight = eye.Inverse();
    Bounds box;
    for (const MeshRenderer* renderer : MeshRenderer::AllEnabled())
        if (renderer->castsShadow) box.Add(renderer->WorldBounds().In(toLight));
    if (box.IsEmpty()) return;
    constexpr Vec3 room{0.4f, 0.4f, 0.4f};  // for raised arms
    box = {box.min - room, box.max + room};

    const Vec3 size = box.Size(), centre = box.Centre();
    Ogre::Matrix4 projection(2 / size.x, 0, 0, -2 * centre.x / size.x, 0, 2 / size.y, 0, -2 * centre.y / size.y, 0, 0,
                             -2 / size.z, -2 * centre.z / size.z, 0, 0, 0, 1);
    shadows.SetView(ViewFrom(eye), projection);
    for (std::size_t i = 0; i < surfaceCount; ++i)
        if (surfaces[i]->shadow) shadows.Add(surfaces[i]->shadow, &surfaces[i]->shape);

    // Where a point of the world lies in the map, each from 0 to 1.
    std::array<float, 16> rows{};
    const Vec3 axes[3]{eye.x, eye.y, eye.z};
    const float least[3]{box.min.x, box.min.y, box.min.z}, whole[3]{size.x, size.y, size.z};
    for (std::size_t i = 0; i < 3; ++i) {
        const Vec3 axis = axes[i] * (1 / whole[i]);
        std::ranges::copy(std::array{axis.x, axis.y, axis.z, -least[i] / whole[i]}, &rows[i * 4]);
    }
    main.values.Set("ShadowPlace", rows);
    shadowMap->getBuffer()->getRenderTarget()->update();
}

// ---- Particles ----

struct SpaceDrawer::Cloud : ParticleCloud {
    const Ogre::Pass* pass = nullptr;
    Vec3 centre;
    std::uint32_t layerBit = 0;
};

void SpaceDrawer::UpdateClouds(const Camera& camera) {
    cloudCount = 0;
    for (const ParticleSystem* system : ParticleSystem::AllEnabled()) {
        if (system->Particles().empty()) continue;
        if (cloudCount == clouds.size()) clouds.push_back(std::make_unique<Cloud>());
        Cloud& cloud = *clouds[cloudCount++];
        cloud.Update(*system, camera.node->Transform().World());
        cloud.pass = looks.Find({.use = SurfaceLook::Use::Particles,
                                 .isTransparent = true,
                                 .seesBothSides = true,
                                 .shines = system->settings.shines},
                                {textures.Find(system->settings.picture).texture});
        cloud.centre = system->node->Transform().WorldPosition();
        cloud.layerBit = std::uint32_t(1) << system->node->Layer();
    }
}

// ---- Cameras ----

struct SpaceDrawer::View {
    explicit View(const Camera* c) : camera(c) {}
    ~View() { Leave(); }  // the picture may live on, and get another view
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    Ogre::RenderTarget* Target() const { return texture->getBuffer()->getRenderTarget(); }
    void ShowOn(const Ogre::TexturePtr& next) {
        if (next == texture) return;
        Leave();
        texture = next;
        Target()->setAutoUpdated(false);
        Ogre::Viewport* port = layer.ShowOn(Target(), SceneOrder);
        port->setBackgroundColour(Ogre::ColourValue(0, 0, 0, 0));
        port->setClearEveryFrame(true);
    }
    void Leave() {
        if (texture) Target()->removeViewport(SceneOrder);
    }

    Ref<const Camera> camera;
    Layer layer;
    Ogre::TexturePtr texture;
};

void SpaceDrawer::Show(const Camera& camera, Layer& layer, bool isOffScreen) {
    const Frame3D& eye = camera.node->Transform().World();
    layer.Clear();
    layer.SetView(ViewFrom(eye), Perspective(camera));
    layer.values.Set("Eye", eye.origin.x, eye.origin.y, eye.origin.z);
    SetLights(layer.values, eye.origin);
    if (!isOffScreen) SetFog(layer.values);
    ShowSolid(camera, layer);
    ShowGlass(camera, layer);
}

static float DistanceBefore(const Camera& camera, Vec3 point) {
    const Frame3D& eye = camera.node->Transform().World();
    return Dot(point - eye.origin, eye.z.Normalised());
}

// Begins with what ends nearest: it spares the floor behind it.
void SpaceDrawer::ShowSolid(const Camera& camera, Layer& layer) {
    struct Item {
        float end;
        const Ogre::Pass* pass;
        Shape* shape;
    };
    static std::vector<Item> items;
    items.clear();
    for (std::size_t i = 0; i < surfaceCount; ++i) {
        Surface& surface = *surfaces[i];
        if (!(surface.layerBit & camera.layers)) continue;
        const float end = DistanceBefore(camera, surface.centre) + surface.radius;
        if (!surface.isTransparent && surface.main) items.push_back({end, surface.main, &surface.shape});
        if (surface.outline) items.push_back({end, surface.outline, &surface.shape});
    }
    std::ranges::sort(items, {}, &Item::end);
    for (const Item& item : items) layer.Add(item.pass, item.shape);
}

// What can be seen through, from far to near.
void SpaceDrawer::ShowGlass(const Camera& camera, Layer& layer) {
    struct Item {
        float distance;
        std::size_t order;  // at equal distances, as found
        Surface* surface = nullptr;
        Cloud* cloud = nullptr;
        const Canvas* canvas = nullptr;
    };
    static std::vector<Item> items;
    items.clear();
    auto add = [&](Vec3 place, Item item) {
        item.distance = DistanceBefore(camera, place);
        item.order = items.size();
        items.push_back(item);
    };
    for (std::size_t i = 0; i < surfaceCount; ++i)
        if (Surface& surface = *surfaces[i]; surface.isTransparent && surface.main && surface.layerBit & camera.layers)
            add(surface.centre, {.surface = &surface});
    for (std::size_t i = 0; i < cloudCount; ++i)
        if (clouds[i]->pass && clouds[i]->layerBit & camera.layers) add(clouds[i]->centre, {.cloud = clouds[i].get()});
    if (interface)
        for (const Canvas* canvas : interface->Canvases())
            if (Node* place = canvas->PlaceInWorld(); place && (std::uint32_t(1) << place->Layer() & camera.layers))
                add(place->Transform().WorldPosition(), {.canvas = canvas});

    std::ranges::sort(items, {}, [](const Item& item) { return std::pair(-item.distance, item.order); });
    for (const Item& item : items) {
        if (item.surface) layer.Add(item.surface->main, &item.surface->shape);
        if (item.cloud) layer.Add(item.cloud->pass, &item.cloud->shape);
        if (item.canvas)
            interfaceDrawer.AddTo(layer, *item.canvas, MatrixOf(item.canvas->PlaceInWorld()->Transform().World()));
    }
}

void SpaceDrawer::UpdateOffScreen() {
    std::erase_if(views, [](const auto& entry) {
        const Camera* camera = entry.second->camera;
        return !camera || !camera->IsEnabled() || !camera->node->IsActive() || camera->OffScreen().size == Vec2{};
    });
    for (const Camera* camera : Camera::AllEnabled()) {
        const Picture& picture = camera->OffScreen();
        const Ogre::TexturePtr texture = picture.size == Vec2{} ? nullptr : textures.Find(picture.texture);
        if (!texture) continue;
        auto& view = views[camera];
        if (!view) view = std::make_unique<View>(camera);
        view->ShowOn(texture);
        view->layer.values.Clear();
        Show(*camera, view->layer, true);
        view->Target()->update();  // by itself it would be a frame late
    }
}

void SpaceDrawer::Update() {
    meshes.FreeUnused();
    looks.FreeUnused();
    main.Clear();
    main.values.Clear();
    const Surroundings* around = Surroundings::FirstEnabled();
    viewport->setBackgroundColour(around ? ColourValueOf(around->background) : Ogre::ColourValue::Black);
    UpdateSurfaces();
    UpdateShadows();
    const Camera* camera = Camera::Main();
    cloudCount = 0;
    if (const Camera* viewer = camera ? camera : Camera::FirstEnabled()) UpdateClouds(*viewer);
    if (camera) Show(*camera, main, false);
    UpdateOffScreen();
}

}  // namespace tovrik
