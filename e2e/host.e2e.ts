/*
 * Runs the application as a real process and checks what pages and users get from it: file writes,
 * windows, storage, downloads, permissions, and the ways it starts and ends. Many tests get a file
 * id from the save dialog, write through pqHost inside the page, and then compare the file on the
 * disk from Node. Functions given to page.evaluate run in the browser, so ids, sizes and texts are
 * passed in as arguments. Actions that raise a dialog are started without being awaited, because
 * they settle only after the test has answered it. Several tests kill, stop or restart the process
 * themselves.
 */
import { createHash, randomBytes } from "node:crypto";
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { expect, test } from "vitest";
import type { EditorHost, FileId, WriteStream } from "#bridge/types.ts";
import { exitOf, newFolder, startProcess, until } from "./driver.ts";
import { EDITOR, projectShown } from "./editor.ts";
import { app, chooseInMenuBar, page, restart } from "./shared.ts";

declare const pqHost: EditorHost;

/** Lets the page choose a place in the save dialog. */
async function choosePlace(file: string, replace: boolean): Promise<FileId> {
  // Not awaited yet, since it settles only when the dialog is answered; waiting here would hang.
  // Pass `replace` as true exactly when the file exists already, as the dialog then asks once more
  // before it is done.
  const choice = page.evaluate(() => pqHost.showSaveFilePicker("game.zb3"));
  const saved = app.saveTo(file);
  if (replace) await app.answer("Replace");
  await saved;
  return (await choice)!.id;
}

test("a second start hands its file to the running application and ends", async () => {
  const cwd = newFolder();
  fs.writeFileSync(path.join(cwd, "some.zb3"), "content");

  // The same data folder leads the second start to the running application. The name is relative,
  // so it must be resolved in the folder of the second process and not in that of the first.
  const second = startProcess({ dataFolder: app.dataFolder, cwd, args: ["some.zb3", "ftp://nowhere/x"] });
  expect(await exitOf(second)).toBe(0);
  await app.window(EDITOR, { count: 2 });
  // Gives false until some window has a file, which keeps `until` waiting. The list has the order
  // of app.windows, and the index lookup below relies on that.
  const files = await until("a window with the file", async () => {
    const ids = await Promise.all(
      app.windows(EDITOR).map((page) =>
        page.evaluate(async () => {
          const id = await pqHost.getInitialFile();
          return id === null ? null : { id, name: (await pqHost.getFile(id)).name };
        }),
      ),
    );
    return ids.some(Boolean) && ids;
  });
  const file = files.find(Boolean)!;
  expect(file.name).toBe("some.zb3");

  // The id means nothing in the other window.
  const other = app.windows(EDITOR)[files.indexOf(null)];
  await expect(other.evaluate((id) => pqHost.getFile(id), file.id)).rejects.toThrow("no such file");
});

test("a save that is killed half-way leaves the old file, a finished one the whole new file", async () => {
  const SIZE = 64 * 1024 * 1024;
  const file = path.join(newFolder(), "game.zb3");
  fs.writeFileSync(file, "old");
  // With `end` false it returns after the first half and leaves the stream open, neither closed
  // nor given up, so the kill strikes in the middle of a save.
  const save = (id: FileId, end: boolean) =>
    page.evaluate(
      async ({ id, end, size }) => {
        const bytes = new Uint8Array(size);
        // One call fills at most 65536 bytes. The filled part is then copied behind itself,
        // doubling from 64 KiB to 128 KiB and so on, and reaches 64 MiB after ten rounds.
        crypto.getRandomValues(bytes.subarray(0, 65536));
        for (let filled = 65536; filled < size; filled *= 2) bytes.copyWithin(filled, 0, filled);
        // Each mebibyte differs, so that none can take the place of another.
        for (let start = 0; start < size; start += 1 << 20) bytes[start] = start >> 20;
        const stream = (await pqHost.startWriteStream(id)) as WriteStream;
        await stream.write(bytes.subarray(0, size / 2));
        if (!end) return "";
        await stream.write(bytes.subarray(size / 2));
        await stream.close();
        // Only the hash goes back to the test, which spares sending 64 MiB out of the page.
        const digest = await crypto.subtle.digest("SHA-256", bytes);
        return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
      },
      { id, end, size: SIZE },
    );

  await save(await choosePlace(file, true), false);
  app.process.kill("SIGKILL");
  await exitOf(app.process);
  expect(fs.readFileSync(file, "utf8")).toBe("old");
  // The old file and what the killed save had written so far, which therefore lies in the same
  // folder under another name.
  expect(fs.readdirSync(path.dirname(file))).toHaveLength(2);

  await restart();
  // The new start removes the left-over, though not necessarily before restart() returns, so the
  // folder is polled.
  await until("a folder without left-overs", () => fs.readdirSync(path.dirname(file)).length === 1);
  const digest = await save(await choosePlace(file, true), true);
  expect(createHash("sha256").update(fs.readFileSync(file)).digest("hex")).toBe(digest);
});

test("what is being saved when the computer shuts down is finished", async () => {
  const file = path.join(newFolder(), "game.zb3");
  const id = await choosePlace(file, false);
  await page.evaluate(async (id) => {
    const stream = (await pqHost.startWriteStream(id)) as WriteStream;
    await stream.write(new TextEncoder().encode("all of "));
    // The evaluate call returns without waiting for this timer. So app.stop() begins while the
    // stream is open and only "all of " has been written, and the rest has to arrive during the
    // shutdown.
    setTimeout(async () => {
      await stream.write(new TextEncoder().encode("it"));
      await stream.close();
    }, 500);
  }, id);
  await app.stop();
  expect(fs.readFileSync(file, "utf8")).toBe("all of it");
});

test("a page finds its way back to the application after the computer has slept", async () => {
  const file = path.join(newFolder(), "game.zb3");
  const id = await choosePlace(file, false);
  // Process information belongs to the browser as a whole, so it needs a session with the browser
  // instead of one with a page.
  const session = await app.browser.newBrowserCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  // All connections are lost, as by sleep.
  process.kill(processInfo.find(({ type }) => type.startsWith("network"))!.id, "SIGKILL");
  const save = async (id: FileId) => {
    const stream = (await pqHost.startWriteStream(id)) as WriteStream;
    await stream.write(new TextEncoder().encode("awake"));
    await stream.close();
  };
  // An attempt that fails turns into its error text, one that succeeds gives undefined. Polling
  // repeats the whole save until the page is connected again.
  await expect.poll(() => page.evaluate(save, id).catch(String)).toBe(undefined);
  expect(fs.readFileSync(file, "utf8")).toBe("awake");
});

test("a page that goes while it waits for a file leaves it to the next one", async () => {
  const file = path.join(newFolder(), "game.zb3");
  const id = await choosePlace(file, false);
  await page.evaluate(async (id) => {
    // The first stream stays open, so the second request for the same file has to wait. It is not
    // awaited, as it would never settle here.
    await pqHost.startWriteStream(id);
    void pqHost.startWriteStream(id);
    // Answered after the main process has heard of both.
    await pqHost.getInitialFile();
  }, id);
  await page.reload();
  await projectShown(page);
  // This gets its turn only if the reload has released both the open stream and the request that
  // was waiting behind it.
  await page.evaluate(async (id) => {
    const stream = (await pqHost.startWriteStream(id)) as WriteStream;
    await stream.write(new TextEncoder().encode("new"));
    await stream.close();
  }, id);
  expect(fs.readFileSync(file, "utf8")).toBe("new");
});

test("what a file holds already is not sent again, and the file is right all the same", async () => {
  const file = path.join(newFolder(), "game.zb3");
  const id = await choosePlace(file, false);
  const save = (parts: string[]) =>
    page.evaluate(
      async ({ id, parts }) => {
        // Kept on the window between saves, so that a letter stands for the very same array each
        // time and not just for equal bytes.
        const made = ((window as unknown as { made?: Record<string, Uint8Array> }).made ??= {});
        // Larger than what travels at a time.
        const bytesOf = (letter: string) => (made[letter] ??= new Uint8Array(9 << 20).fill(letter.charCodeAt(0)));
        const stream = (await pqHost.startWriteStream(id)) as WriteStream;
        await stream.write(parts.map(bytesOf));
        await stream.close();
      },
      { id, parts },
    );
  /** The letter of each mebibyte, of which none may be mixed. */
  const content = () => {
    // After saving ["a", "b"] the file has 18 MiB, which gives nine times "a" and then nine times
    // "b". A mebibyte with different bytes in it shows up as "?".
    const bytes = fs.readFileSync(file);
    const parts = Array.from({ length: bytes.length >> 20 }, (_, i) => bytes.subarray(i << 20, (i + 1) << 20));
    return parts.map((part) => (part.every((byte) => byte === part[0]) ? String.fromCharCode(part[0]!) : "?")).join("");
  };
  const nine = (letters: string) => [...letters].map((letter) => letter.repeat(9)).join("");
  await save(["a", "b"]);
  // "b" keeps its place from 9 to 18 MiB, while "a" moves from the beginning to the end and "c" is
  // new. So bytes have to be reused where they are, moved and added in one save.
  await save(["c", "b", "a"]);
  expect(content()).toBe(nine("cba"));
  // Now nothing of the earlier content is left to build on, so both parts must be written in full,
  // although the page has saved the same arrays before.
  fs.writeFileSync(file, "changed by another program");
  // The save waits for the answer to the question, so both have to run side by side.
  await Promise.all([save(["b", "c"]), app.answer("Replace")]);
  expect(content()).toBe(nine("bc"));
});

test("pages open no files by their path, and no other page takes the place of the editor", async () => {
  const file = path.join(newFolder(), "secret.zb3");
  fs.writeFileSync(file, "content");
  const requests: string[] = [];
  const server = http.createServer(({ url }, response) => {
    requests.push(url!);
    response.end("content");
  });
  // Port 0 lets the system pick a free one, which is read from the server below.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  try {
    // A mark on this very document. Any navigation that replaced the page would take it away.
    await page.evaluate(() => Object.assign(window, { isSame: true }));
    for (const address of [`http://A@${host}/page`, "about:blank", "data:,text", "blob:null/0"]) {
      // The call can fail when a navigation cuts it off, and that is no matter here; the mark, the
      // requests and the number of windows decide.
      await page.evaluate((target) => void location.assign(target), address).catch(() => {});
    }
    for (const project of [file, `file://${file}`, `http://${host}/game.zb3`]) {
      await page.evaluate((name) => void window.open(`?project_url=${encodeURIComponent(name)}`), project);
    }
    // The web address is opened last, so its request shows that the two attempts with a path came
    // before it.
    await until("the project from the web", () => requests.length > 0);
    // The missing "/page" also shows that the first navigation never reached the server.
    expect(requests).toEqual(["/game.zb3"]);
    // The first window and the one with the project from the web; the two paths have opened none.
    expect(app.windows(EDITOR)).toHaveLength(2);
    expect(await page.evaluate(() => "isSame" in window)).toBe(true);
  } finally {
    server.close();
  }
});

test("storage is the same in all windows and after a restart", async () => {
  // Random, so that a value left by an earlier run cannot make the test pass.
  const mark = randomBytes(8).toString("hex");
  await page.evaluate((text) => localStorage.setItem("test:mark", text), mark);
  await page.evaluate(() => pqHost.openNewWindow());
  const second = await app.window(EDITOR, { count: 2 });
  expect(await second.evaluate(() => localStorage.getItem("test:mark"))).toBe(mark);

  await restart();
  expect(await page.evaluate(() => localStorage.getItem("test:mark"))).toBe(mark);
});

test("the user's own script runs in the editor, and no project rests beside it", async () => {
  const script = path.join(app.dataFolder, "userscript.js");
  fs.writeFileSync(script, "window.mine = 1;");
  // The script was written while the page was open, so it takes effect only with a new load.
  await page.reload();
  await projectShown(page);
  await page.waitForFunction(() => "mine" in window);
  // Left alone, any other rests after two seconds.
  await page.waitForTimeout(4000);
  expect(await page.evaluate(() => vm.runtime.frameLoop.isResting)).toBe(false);
  // Without the script the same page does rest, which shows that the script alone made the
  // difference above.
  fs.rmSync(script);
  await page.reload();
  await projectShown(page);
  await page.waitForFunction(() => vm.runtime.frameLoop.isResting);
});

test("the editor speaks the language of the system, and so do new sprites", async () => {
  await restart({ LC_ALL: "de_DE.UTF-8" });
  await page.getByText("Datei", { exact: true }).waitFor();
  await page.getByLabel("Figur wählen").first().hover();
  await page.getByRole("button", { name: "Malen" }).click();
  await page.getByText("Figur1", { exact: true }).first().waitFor();

  // Files keep their letters, whether or not the system has installed what it names.
  await page.evaluate(() => {
    const href = URL.createObjectURL(new Blob(["drawing"]));
    Object.assign(document.createElement("a"), { href, download: "Bär.svg" }).click();
  });
  const box = await app.window("pq-dialog://./save");
  expect(await box.locator("#name").inputValue()).toBe("Bär.svg");
  // Escape gives up a word that is being put together, and not the file.
  const keyboard = await box.context().newCDPSession(box);
  await keyboard.send("Input.imeSetComposition", { text: "かな", selectionStart: 2, selectionEnd: 2 });
  await box.keyboard.press("Escape");
  // Nor does who wants no new folder after all.
  await box.locator("#new-folder").click();
  await box.keyboard.press("Escape");
  // Cancels the dialog, which works only if it is still open after both Escapes.
  await app.saveTo(null);
  await app.stop();
});

test("a start that fails says why, without a word of code", async () => {
  const file = path.join(newFolder(), "file");
  fs.writeFileSync(file, "");
  const failures: [env: Record<string, string>, reason: string][] = [
    [{ PQ_DATA_FOLDER: path.join(file, "data") }, "lets it write nothing into its folder"],
    [{ PQ_BROWSER: file }, "which does not start"],
  ];
  for (const [env, reason] of failures) {
    const child = startProcess({ dataFolder: newFolder(), env });
    expect(await exitOf(child)).toBe(1);
    expect(child.output).toContain(reason);
    // Rules out lines of a stack trace, a "stack" field and error codes, which are an E with at
    // least four more capitals, such as ENOENT. ERROR fits that pattern too, so the lookbehind
    // lets it through.
    expect(child.output).not.toMatch(/\n +at |"stack"|\bE[A-Z]{4,}\b(?<!ERROR)/);
  }
});

test("the application ends with the program that started it", async () => {
  // Closes the channel between the two processes, which is what the application would notice if
  // its parent were gone.
  app.process.disconnect();
  expect(await exitOf(app.process)).toBe(0);
});

test("the application outlives its terminal as long as there is unsaved work", async () => {
  await page.getByPlaceholder("Project title here").fill("Work");
  // The signal that a closing terminal sends. With a changed title the application has to ask
  // before it goes.
  app.process.kill("SIGHUP");
  await app.answer("Stay");
  const { stdout, stderr } = app.process;
  // With the reading ends closed, whatever the application writes to its output from now on fails.
  for (const stream of [stdout!, stderr!]) stream.destroy();
  for (let i = 0; i < 5; i++) {
    // Each failure is logged, but nobody reads that.
    await page.evaluate(() => pqHost.getFile("unknown").catch(() => {}));
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  expect(app.hasEnded).toBe(false);
  // The first "Stay" must not have used up the signal: a second one asks again, and "Leave" ends
  // the application in the ordinary way with code 0.
  app.process.kill("SIGHUP");
  await app.answer("Leave");
  expect(await exitOf(app.process)).toBe(0);
});

test("a page that objects is left only when the user says so", async () => {
  // The listener goes with its document, so this has to be called again after each reload.
  const object = async () => {
    await page.evaluate(() => {
      window.addEventListener("beforeunload", (event) => event.preventDefault());
    });
    // Before the user has touched the page the browser lets it go without a question.
    await page.locator("body").click({ position: { x: 5, y: 5 } });
  };
  await object();

  await page.close({ runBeforeUnload: true });
  await app.answer("Stay");
  expect(await page.evaluate(() => document.readyState)).toBe("complete");

  const reload = async (begin: () => unknown) => {
    // Listened for before the reload begins, so that the event cannot be missed. `begin` is not
    // awaited, because a reload hangs until the question is answered.
    const reloaded = page.waitForEvent("load");
    begin();
    await app.answer("Leave");
    await reloaded;
    await object();
  };
  // The timer lets the evaluate call return first; a direct reload would destroy the context it is
  // running in.
  await reload(() => page.evaluate(() => void setTimeout(() => location.reload())));
  await reload(() => page.reload().catch(() => {}));
  await page.close({ runBeforeUnload: true });
  await app.answer("Leave");
  expect(await exitOf(app.process)).toBe(0);
});

test("unsaved work outlives the reload that the add-on settings ask for", async () => {
  const file = path.join(newFolder(), "game.zb3");
  await chooseInMenuBar("File", "Save as...");
  await app.saveTo(file);
  // The reload message is of use only when the page listens, so this waits for the add-ons as well
  // as for the file to be remembered.
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.pq.fileHandle && "addonAPI" in window);
  const reload = (name = "") =>
    page.evaluate((newName) => {
      if (newName) vm.renameSprite(vm.editingTarget!.id, newName);
      // Marks the old document, so that isReloaded can tell a new page from the one that is still
      // there.
      Object.assign(window, { isOldPage: true });
      new BroadcastChannel("addons-reload").postMessage(0);
    }, name);
  // Something else stops it, and the user goes on.
  await page.evaluate(() => {
    // Set as a property and not as a listener, so that null can take it away again below.
    window.onbeforeunload = () => false;
  });
  await reload("Earlier");
  await app.answer("Stay");
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  await page.evaluate(() => {
    window.onbeforeunload = null;
  });
  const found = () =>
    page.evaluate(() => {
      const { pq, projectChanged, projectTitle } = AppStateStore.getState().zorbelGui;
      const [, sprite] = vm.runtime.targets;
      return { sprite: sprite!.getName(), projectChanged, projectTitle, file: pq.fileHandle?.name };
    });
  const isReloaded = async () => {
    await page.waitForFunction(() => !("isOldPage" in window));
    await projectShown(page);
  };
  // What was kept for the stopped one is out of date once it is saved.
  await page.keyboard.press("Control+s");
  const saved = { sprite: "Earlier", projectChanged: false, projectTitle: "game", file: "game.zb3" };
  await expect.poll(found).toEqual(saved);
  // Nothing has changed since the save. If the state kept for the stopped reload were used, the
  // project would come back as changed.
  await reload();
  await isReloaded();
  await expect.poll(found).toEqual(saved);

  // The new page has to load its add-ons again before it can hear the next message.
  await page.waitForFunction(() => "addonAPI" in window);
  await reload("Unsaved");
  await isReloaded();
  // The new name survives although it was never written to the file, and the project still counts
  // as changed and still knows its file.
  const kept = { sprite: "Unsaved", projectChanged: true, projectTitle: "game", file: "game.zb3" };
  await expect.poll(found).toEqual(kept);
});

test("downloads go where the user says, and nowhere when they cancel", async () => {
  const folder = newFolder();
  const download = () =>
    page.evaluate(() => {
      const url = URL.createObjectURL(new Blob(["drawing"]));
      // Asked for before the click, so that the outcome of this download cannot be missed. The
      // address is revoked right after the click, and the download has to succeed all the same.
      const outcome = pqHost.nextDownload(url);
      Object.assign(document.createElement("a"), { href: url, download: "cat.svg" }).click();
      URL.revokeObjectURL(url);
      return outcome;
    });

  const saved = download();
  // The chosen name has no ending; the file gets .svg from the name of the download.
  await app.saveTo(path.join(folder, "cat"));
  expect(await saved).toBe("saved");
  const cancelled = download();
  await app.saveTo(null);
  expect(await cancelled).toBe("cancelled");
  expect(fs.readdirSync(folder)).toEqual(["cat.svg"]);
  expect(fs.readFileSync(path.join(folder, "cat.svg"), "utf8")).toBe("drawing");
  // Neither the saved nor the cancelled download may leave anything in the application's own
  // folder.
  await until("an empty download folder", () => fs.readdirSync(path.join(app.dataFolder, "downloads")).length === 0);

  // A large one takes longer than its window stays.
  const size = 1e8;
  await page.evaluate((length) => {
    const href = URL.createObjectURL(new Blob([new Uint8Array(length)]));
    Object.assign(document.createElement("a"), { href, download: "film.webm" }).click();
  }, size);
  await app.saveTo(path.join(folder, "film"));
  // The file may still be on its way when the last window closes. The process must end only after
  // all 100,000,000 bytes are in place.
  await page.close();
  expect(await exitOf(app.process)).toBe(0);
  expect(fs.statSync(path.join(folder, "film.webm")).size).toBe(size);
});

test("the page reads answers of foreign servers, a sandboxed frame does not", async () => {
  // Knows neither preflights nor other origins.
  const server = http.createServer((request, response) => {
    // PUT and the X-Key header both call for a preflight. Refusing it would stop the request in a
    // browser that applies the usual rules.
    if (request.method === "OPTIONS") return void response.writeHead(405).end();
    if (request.url === "/account") {
      // Repeats the origin of whoever asks and allows credentials, so a refusal for this address
      // cannot come from the server's answer.
      const { origin = "" } = request.headers;
      response.setHeaders(
        new Map([
          ["Access-Control-Allow-Origin", origin],
          ["Access-Control-Allow-Credentials", "true"],
        ]),
      );
    }
    response.end(`${request.method} ${request.headers["x-key"]} ${request.headers.cookie}`);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  try {
    // Kept as text because it runs in two places: directly in the page, and inside the script of
    // the sandboxed frame.
    const ask = `fetch(${JSON.stringify(url)}, { method: "PUT", headers: { "X-Key": "7" } })
      .then((response) => response.text(), (error) => error.name)`;
    // "undefined" stands for the cookie header, which the request did not carry.
    expect(await page.evaluate(ask)).toBe("PUT 7 undefined");
    // Projects are strangers there, even if the user is not and the server trusts anybody.
    const account = `fetch("${url}account", { credentials: "include" }).then(() => "read", (error) => error.name)`;
    expect(await page.evaluate(account)).toBe("TypeError");
    const inFrame = page.evaluate((code) => {
      const frame = document.createElement("iframe");
      // Scripts may run, but without allow-same-origin the frame has an origin of its own that
      // equals no other.
      frame.sandbox.add("allow-scripts");
      frame.srcdoc = `<script>${code}.then((text) => parent.postMessage({ text }, "*"))</script>`;
      document.body.append(frame);
      return new Promise((resolve) => {
        // Other messages may reach the window too, so those without a text are passed over.
        window.addEventListener("message", ({ data }) => data?.text && resolve(data.text));
      });
    }, ask);
    expect(await inFrame).toBe("TypeError");
  } finally {
    server.close();
  }
});

test("what the user refuses, or is never asked, stays refused", async () => {
  const asked = page.evaluate(() => Notification.requestPermission());
  await (await app.window("pq-security-prompt://./")).locator("#deny").click();
  expect(await asked).toBe("denied");
  const states = page.evaluate(async () => {
    const names = ["notifications", "geolocation"] as const;
    return Promise.all(names.map(async (name) => (await navigator.permissions.query({ name })).state));
  });
  // Notifications were refused in the prompt. Geolocation was never asked for, and yet it reads
  // "denied" and not "prompt".
  expect(await states).toEqual(["denied", "denied"]);
});
