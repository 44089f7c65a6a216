/*
 * Checks how the shared project volume mutes, unmutes and reaches a late audio engine. The volume
 * and the runtime live in module variables, so each test imports a fresh copy.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { Emitter } from "#runtime/util/emitter.ts";

let projectVolume: typeof import("./project-volume.ts").projectVolume;

beforeEach(async () => {
  vi.resetModules();
  ({ projectVolume } = await import("./project-volume.ts"));
});

it("returns to the volume before it was muted, however often that was asked", () => {
  projectVolume.setVolume(0.6);
  projectVolume.setMuted(true);
  // The volume is 0 by now, and setUnmutedVolume ignores that, so 0.6 stays remembered.
  projectVolume.setMuted(true);
  expect(projectVolume.isMuted()).toBe(true);
  projectVolume.setMuted(false);
  expect(projectVolume.getVolume()).toBe(0.6);
  projectVolume.setVolume(0);
  projectVolume.setMuted(true);
  projectVolume.setMuted(false);
  expect(projectVolume.getVolume()).toBe(0.6);
});

it("gives its volume to an engine that comes with the project", () => {
  const runtime = Object.assign(new Emitter<{ PROJECT_LOADED: [] }>(), {
    audioEngine: null as { volume: number } | null,
  });
  // Without an engine yet, this waits for PROJECT_LOADED, which then applies the 0 set meanwhile.
  projectVolume.setupVolume(runtime as never);
  projectVolume.setMuted(true);
  runtime.audioEngine = { volume: 1 };
  runtime.emit("PROJECT_LOADED");
  expect(runtime.audioEngine.volume).toBe(0);
});
