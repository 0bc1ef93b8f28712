#include "core/core_templates.h"

#include "core/prefab_canvas.h"
#include "core/screen_parts.h"
#include "engine/templates.h"

namespace {

Node& layer(Node& root, const char* name) { return Node::create(name, &root, filling()); }

void buildPrefabCanvas(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::popup);
    auto& canvas = add<UIPrefabCanvas>(root);
    canvas.vfx = layer(root, "vfx");
    canvas.popups = layer(root, "popups");
}

void buildError(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::error);
    auto& script = add<ErrorScript>(root);
    Node& panel = addWindow(root, {.size = {620, 400}, .close = [&script] { script.OnCloseBtnClicked(); }});
    script.Btn_Close = panel.childNamed("CloseButton");
    script.TF_Title = addText(panel, "ErrorTitle", "", fixed({540, 50}, {0, 140}),
                              {.font = "title", .size = 36, .fits = true});
    script.Icon_Error = addPictureAt(panel, "Icon", "no_network", {0, 62}).node();
    script.TF_Msg =
        addText(panel, "ErrorMessage", "", fixed({520, 90}, {0, -42}), {.size = 22, .wraps = true});
    Button& action = addButton(panel, "ErrorAction", "green", "", fixed({220, 66}, {0, -136}));
    action.clicked.subscribe(action, [&script] { script.OnActionBtnClicked(); });
    script.Btn_Action = action.node();
    script.TF_ErrorAction = captionOf(action);
}

}  // namespace

void registerCoreTemplates() {
    registerTemplate("Prefabs/UIPrefabCanvas", buildPrefabCanvas);
    registerTemplate("Prefabs/UI/PfUIError", buildError);
}
