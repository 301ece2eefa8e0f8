// Everything of this room that others find by name.
#pragma once

void RegisterSocial();
