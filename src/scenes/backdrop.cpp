/*
 * Builds the lobby's background picture and the title logo with its rays and sparkles, beneath a
 * root node that the caller supplies.
 */
#include "scenes/backdrop.h"

#include "core/screen_parts.h"
#include "engine/tween.h"
#include "scenes/lobby_touches.h"

Image& addBackdrop(Node& root) {
    Image& picture = addPicture(root, "Background", "lobby_background", filling(-200, -150, -200, -150));
    picture.takesTaps = true;
    return picture;
}

Node& addTitlePicture(Node& root) {
    Image& rays = addPictureAt(root, "Rays", "rays", {0, 120});
    rays.colour = Colour::hex(0xffffff, .18f);
    // A full turn ends where it began, so with an even speed the endless repetition shows no jump.
    tweenRotationBy(rays.node(), -360, {.seconds = 40, .ease = Ease::linear, .forever = true});
    Image& logo = addPicture(root, "Logo", "logo", fixed({760, 330}, {0, logoY}));
    logo.keepsAspect = true;
    add<Sparkles>(Node::create("Sparkles", &logo.node(), filling(60, 60, 60, 60)));
    return logo.node();
}
