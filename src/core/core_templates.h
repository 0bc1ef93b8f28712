#pragma once
// Registers the templates of this folder: the popup canvas and the error dialog.
void registerCoreTemplates();
