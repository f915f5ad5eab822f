#pragma once

// Plays what a record names: a timeline, particles, a movie or a skeleton of the machine's model.
#include <functional>
#include <string>

#include "engine/nodes/node.h"
#include "slot/core/machine/machine_spec.h"

class LWFWrapper;
class SpineWrapper;
struct LWFInfo;
struct SpineSkeleton;

// Shows the node and plays the clip on it. `ended` is called once: with the last frame, or at once when there is
// nothing to play. A looping clip never ends; call it with null. A movie or skeleton takes the place of the one before,
// in the node's child "lwf" or "spine" if it has one, and ends with its first animation.
void playClip(engine::Node* on, const Clip& clip, std::function<void()> ended = nullptr);
// Stops the node's actions and takes away the movie or skeleton that plays on it.
void stopClip(engine::Node* on);
bool hasClip(const Clip& clip);  // the model has this movie or skeleton

// Not started and in no parent; null for null.
LWFWrapper* createLWF(const LWFInfo* info);
SpineWrapper* createSpine(const SpineSkeleton* entry);

// A new tree from a scene file in the machine's folder; null when there is none.
engine::Node* loadMachineScene(const std::string& file);
// Forgets the files that clips and scenes of the machine were read from.
void dropMachineScenes();
