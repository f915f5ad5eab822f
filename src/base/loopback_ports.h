#pragma once

// From now on the settings name a server on these ports of this machine. Before any worker runs.
void useLoopbackPorts(int web, int game);
