#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace engine {

// Draws a sprite in the scene, with the sprite's pivot at the object's position.
class SpriteRenderer : public Renderer {
    TYPE(SpriteRenderer, Renderer)
public:
    Sprite* GetSprite() const { return sprite.Get(); }
    void SetSprite(Sprite* newSprite);

    Mesh* GetMesh() const override { return sprite ? mesh.Get() : nullptr; }

    void Awake() override { SetSprite(sprite.Get()); }
    void OnDestroy() override;

private:
    Ref<Sprite> sprite;
    Ref<Mesh> mesh; // owned by this renderer

    FIELDS(sprite)
};

}
