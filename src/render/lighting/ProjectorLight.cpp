/*
 * Keeps a global list of enabled lights and searches it for the sphere that contains a point.
 * Components join and leave the list as they are enabled and disabled.
 */
#include "render/lighting/ProjectorLight.h"

#include "engine/scene/Transform.h"

namespace morvane {

REGISTER(ProjectorLight)

Vector3 ProjectorLight::GetPosition() const { return GetTransform().Position(); }
void ProjectorLight::OnEnable() { ProjectorLightCatch::Add(this); }
void ProjectorLight::OnDisable() { ProjectorLightCatch::Remove(this); }

namespace ProjectorLightCatch {

static std::vector<Ref<ProjectorLight>>& Registered() {
    // Never freed, so that lights destroyed during program exit can still be removed.
    static auto& lights = *new std::vector<Ref<ProjectorLight>>;
    return lights;
}

void Add(ProjectorLight* light) {
    // Checked only here: a light that gets its projectors later is not listed until it is added
    // again. The negated comparison also rejects NaN.
    if (!light || !(light->boundRadius2 > 0) || light->projectors.empty()) return;
    if (std::ranges::count(Registered(), light, &Ref<ProjectorLight>::Get) == 0) Registered().push_back(light);
}

void Remove(ProjectorLight* light) {
    std::erase_if(
        Registered(), [light](const Ref<ProjectorLight>& listed) { return !listed || listed.Get() == light; });
}

bool HasProjector() { return std::ranges::any_of(Registered(), &Ref<ProjectorLight>::Get); }

bool ScanProjector(const Vector3& actorPos, Color& lightColor) {
    lightColor = Color::White;
    for (const Ref<ProjectorLight>& light : Registered()) {
        if (!light) continue;
        const Vector3 centre = light->GetPosition();
        // A cheap rejection before the single spheres are tested. Where spheres overlap, the
        // earlier light and projector wins.
        if (!(SquaredLength(centre - actorPos) <= light->boundRadius2)) continue;

        for (const ProjectorLight::Projector& projector : light->projectors)
            if (SquaredLength(centre + projector.offset - actorPos) <= projector.fRadius2) {
                lightColor = projector.color;
                return true;
            }
    }
    return false;
}

}

}
