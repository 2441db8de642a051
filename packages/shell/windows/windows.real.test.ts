/*
 * Runs the shell against a real browser and checks what pages may do, how requests and events
 * cross, and how windows open, close, cover one another and recover. A test opens a window, runs
 * script source in its page with `inPage`, and compares what comes back with what the program's
 * side saw: handlers of a `RequestRegistry`, window events or local servers. Many tests share one
 * browser through `shell`, which `first` keeps alive, so both must stand before the first test.
 * Tests that kill the browser, or need their own flags, profile or environment at its start, make
 * a separate `testWindows()`. Listeners and stubs are set up before the step that triggers them,
 * since what comes earlier would be missed.
 */
import { spawn } from 'node:child_process';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import {
  lstatSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import { type AddressInfo, createServer as createTcpServer } from 'node:net';
import { networkInterfaces, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { hasScreen, withScreen } from '../../../test/support/screen.ts';
import { inPage, onScreen, type TestWindows, testWindows } from '../../../test/support/testWindows.ts';
import { findBrowser } from '../browser/findBrowser.ts';
import type { GoneHelper } from '../browser/goneHelper.ts';
import { watchGpuProcess } from '../browser/gpuProcess.ts';
import { RequestRegistry } from '../requests/registry.ts';
import { Clipboard } from './clipboard.ts';
import type { Content } from './content.ts';
import type { ShellWindow } from './window.ts';

/**
 * Shared state: what a test leaves in the common profile, such as an entry in `localStorage`, is
 * there for the tests after it.
 */
let shell: TestWindows;
/** Keeps the browser running between the tests. */
let first: ShellWindow;

beforeAll(async () => {
  shell = testWindows();
  first = await shell.open();
});
afterAll(() => shell[Symbol.asyncDispose]());

describe('requests', () => {
  it('brings values across as they are, and a thrown error as the failure', async () => {
    const requests = new RequestRegistry();
    const given = {
      at: new Date(5),
      bytes: new Uint8Array([0, 255]),
      nothing: null,
      list: [undefined, Number.NaN],
    };
    // Kept outside the handler so that the values can be checked on the program's side, apart from
    // what the page sees after the way back.
    let received: unknown;
    requests.handle('echo', (_event, input) => {
      received = input;
      return input;
    });
    requests.handle('fail', () => {
      throw Object.assign(new Error('No such bucket'), { code: 'NoSuchBucket' });
    });
    // The handler itself succeeds; its result, a function, is what cannot cross. The page must
    // still get a failure and not wait forever.
    requests.handle('unsendable', () => () => {});
    const window = await shell.open({ requests });

    const seen = await inPage(
      window,
      `(async () => {
        const reply = await door.invoke('echo', {
          at: new Date(5), bytes: new Uint8Array([0, 255]), nothing: null, list: [undefined, NaN], absent: undefined,
        });
        return [reply.at instanceof Date, reply.bytes[1], 'absent' in reply, reply.list.length, Number.isNaN(reply.list[1])];
      })()`,
    );
    // `toEqual` treats a missing field and an undefined one alike, so this says nothing about
    // `absent`. The page's `'absent' in reply` does: after the round trip the field is gone.
    expect(received).toEqual(given);
    // The length 2 shows that the leading undefined keeps its place in the list; were it dropped,
    // NaN would move from index 1 to 0.
    expect(seen).toEqual([true, 255, false, 2, true]);

    // A missing code becomes null, so that every failure compares as a pair of message and code.
    const failure = (channel: string) =>
      inPage(window, `door.invoke('${channel}').catch(({ message, code }) => [message, code ?? null])`);
    expect(await failure('fail')).toEqual(['No such bucket', 'NoSuchBucket']);
    expect(await failure('unknown')).toEqual(['Nothing answers "unknown".', null]);
    expect(await failure('unsendable')).toEqual([expect.stringContaining('cannot be sent'), null]);
    await window.destroy();
  });

  it('brings a reply of any size whose fields are Blobs, each for one fetch of its own window', async () => {
    const requests = new RequestRegistry();
    // 800,000 bytes in pieces of 262,144 make four: three full ones and a last one of 13,568. The
    // cuts fall inside the runs of b, c and d, so pieces joined in the wrong order would show up
    // as a wrong sequence of letters.
    const content = ['a', 'b', 'c', 'd'].map((letter) => letter.repeat(200_000));
    requests.handle('read', () => ({ name: 'a', picture: new Blob(content, { type: 'image/png' }) }));
    const window = await shell.open({ requests });
    // Puts a gate in front of the page's `fetch`: the first path asked for is handed to the test,
    // while the real fetch waits for `go()`. That leaves time for another window to try the path
    // before its owner has taken the piece.
    const path = await inPage(
      window,
      `new Promise((resolve) => {
        const { fetch } = globalThis;
        const fetching = new Promise((go) => (globalThis.go = go));
        globalThis.fetch = (path) => (resolve(path), fetching.then(() => fetch(path)));
        globalThis.reply = door.invoke('read');
      })`,
    );
    const fetchType = `(async () => (await (await fetch('${path}')).blob()).type)()`;
    // `image/png` here would mean that the piece went to the wrong window. The attempt must not
    // use the piece up either, as its owner still reads the whole picture below.
    expect(await inPage(first, fetchType)).toBe('text/html');
    // The expression shortens each run of one letter to a single one, so 800,000 characters come
    // back as `abcd`. The size catches lost bytes, the letters a wrong order.
    const seen = await inPage(
      window,
      `(async () => {
        go();
        const { name, picture } = await reply;
        return [name, picture.type, picture.size, (await picture.text()).replace(/(.)\\1+/g, '$1')];
      })()`,
    );
    expect(seen).toEqual(['a', 'image/png', 800_000, 'abcd']);
    // The owner has fetched the piece by now, and `take` deletes a path as it hands it out, so
    // even the right window gets the ordinary HTML answer.
    expect(await inPage(window, fetchType)).toBe('text/html');
    await window.destroy();
  });

  it('keeps no Blob for a document that has gone', async () => {
    const requests = new RequestRegistry();
    const picture = new Blob(['a']);
    // Cutting a Blob calls `slice` at least once, even for an empty one, so a spy that was never
    // called proves that no piece was laid aside.
    const kept = vi.spyOn(picture, 'slice');
    const asked = Promise.withResolvers<void>();
    const reply = Promise.withResolvers<{ picture: Blob }>();
    // Holds the reply open until the test has reloaded the page, so that it is ready only when the
    // document that asked for it is gone.
    requests.handle('read', () => {
      asked.resolve();
      return reply.promise;
    });
    const window = await shell.open({ requests });
    // `void` drops the promise of the request; waiting for it here would block, as the reply comes
    // only after the reload.
    await inPage(window, `void door.invoke('read')`);
    await asked.promise;
    const loaded = once(window, 'loaded');
    await window.page.reload();
    await loaded;
    reply.resolve({ picture });
    // A round trip to the page gives the late reply time to be dealt with; without it the check
    // could pass merely because nothing had happened yet.
    await inPage(window, '0');
    expect(kept).not.toHaveBeenCalled();
    await window.destroy();
  });

  it('tells documents apart by identity: the current one, an embedded one, one that a reload has replaced', async () => {
    const requests = new RequestRegistry();
    // Filled in the order of the calls: 0 is the first document, 1 the embedded one, 2 the
    // document after the reload.
    const frames: unknown[] = [];
    requests.handle('who', ({ page, frame }) => {
      frames.push(frame);
      // The comparisons are made while the request is answered, because `page.mainFrame` stands
      // for another document after a reload.
      return [page === window.page, frame === page.mainFrame, frame?.parent === page.mainFrame];
    });
    const window = await shell.open({ requests });
    expect(await inPage(window, `door.invoke('who')`)).toEqual([true, true, false]);
    // The call goes through the `door` of the iframe's own window, so it must be put down to the
    // embedded document: not the main frame, but a child of it.
    const embedded = `new Promise((resolve) => {
      const frame = document.createElement('iframe');
      frame.srcdoc = '<p>';
      frame.onload = () => resolve(frame.contentWindow.door.invoke('who'));
      document.body.append(frame);
    })`;
    expect(await inPage(window, embedded)).toEqual([true, false, true]);

    const loaded = once(window, 'loaded');
    await inPage(window, 'void location.reload()');
    await loaded;
    expect(await inPage(window, `door.invoke('who')`)).toEqual([true, true, false]);
    expect(frames[0]).not.toBe(frames[2]);
    expect(frames[0]).toMatchObject({ detached: true });
    await window.destroy();
  });

  it('pushes events to the window, and to none that is gone', async () => {
    const window = await shell.open();
    const { page } = window;
    // The assignment is wrapped in `void` so that `inPage` returns as soon as the listener is in
    // place. The promise is awaited only after the event has been sent.
    await inPage(
      window,
      `void (globalThis.heard = new Promise((r) => door.on('news', (...values) => r(values))))`,
    );
    page.send('news', 1, { two: 2 });
    expect(await inPage(window, 'heard')).toEqual([1, { two: 2 }]);
    await window.destroy();
    expect(() => page.send('news')).not.toThrow();
  });

  it('brings many events in their order, and before the reply that follows them', async () => {
    const requests = new RequestRegistry();
    const numbers = Array.from({ length: 250 }, (_, number) => number);
    // All 250 events are sent before the handler returns. The page reads its list as soon as
    // `invoke` settles, so an event that came after the reply would be missing from it.
    requests.handle('count', ({ page }) => {
      for (const number of numbers) page.send('number', number);
    });
    const window = await shell.open({ requests });
    const heard = `(async () => {
      const heard = [];
      door.on('number', (number) => heard.push(number));
      await door.invoke('count');
      return heard;
    })()`;
    expect(await inPage(window, heard)).toEqual(numbers);
    await window.destroy();
  });
});

describe('a page', () => {
  it('reaches no other host in any way', async () => {
    // What the server saw is the real proof: a page can report a refusal although its request went
    // out, and a beacon tells the page nothing about its fate.
    const heard: string[] = [];
    const server = createServer((request, response) => {
      heard.push(request.url ?? '');
      // Without this header a fetch that did reach the server would still fail in the page for its
      // origin, and would look like a refusal.
      response.setHeader('access-control-allow-origin', '*').end();
    });
    // A WebSocket handshake arrives as `upgrade` and not as an ordinary request, so it has to be
    // noted separately.
    server.on('upgrade', (request, socket) => {
      heard.push(request.url ?? '');
      socket.destroy();
    });
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
    const attempts = {
      fetch: `fetch('http://${host}/fetch').then(() => 'reached', () => 'refused')`,
      image: `new Promise((r) => { const i = new Image(); i.onload = () => r('reached'); i.onerror = () => r('refused'); i.src = 'http://${host}/image'; })`,
      socket: `new Promise((r) => { try { const s = new WebSocket('ws://${host}/socket'); s.onopen = () => r('reached'); s.onerror = () => r('refused'); } catch { r('refused'); } })`,
      beacon: `navigator.sendBeacon('http://${host}/beacon') ? new Promise((r) => setTimeout(r, 100, 'refused')) : 'refused'`,
      file: `fetch('file:///etc/hostname').then(() => 'reached', () => 'refused')`,
      worker: `new Promise((r) => { try { const w = new Worker(URL.createObjectURL(new Blob(["fetch('http://${host}/worker').then(() => postMessage('reached'), () => postMessage('refused'))"]))); w.onmessage = (e) => r(e.data); w.onerror = () => r('refused'); } catch { r('refused'); } })`,
    };
    for (const [name, script] of Object.entries(attempts)) {
      // The name stands on both sides so that a failure tells which attempt got through.
      expect([name, await inPage(first, script)]).toEqual([name, 'refused']);
    }
    expect(heard).toEqual([]);
    server.close();
  });

  it('reaches none by a call either, at this computer or through it', async () => {
    const heard: string[] = [];
    const udp = createSocket('udp4', () => heard.push('udp')).bind(0);
    await once(udp, 'listening');
    // `push` returns the new length, which is at least 1, so the right side of `&&` runs and the
    // connection is closed after it was noted.
    const tcp = createTcpServer((socket) => heard.push('tcp') && socket.destroy()).listen(0);
    await once(tcp, 'listening');
    // Each IPv4 address of this computer, loopback included, gives two entries, one for STUN over
    // UDP and one for TURN over TCP; three addresses make six.
    const servers = Object.values(networkInterfaces())
      .flatMap((addresses) => addresses ?? [])
      .filter(({ family }) => family === 'IPv4')
      .flatMap(({ address }) => [
        `stun:${address}:${udp.address().port}`,
        `turn:${address}:${(tcp.address() as AddressInfo).port}?transport=tcp`,
      ]);
    // A connection without media or a data channel gathers nothing, so the channel is what makes
    // an empty list mean something. The event without a candidate marks the end of the gathering
    // and settles the promise.
    const gathered = inPage(
      first,
      `new Promise((resolve) => {
        const iceServers = [{ urls: ${JSON.stringify(servers)}, username: 'u', credential: 'c' }];
        const call = new RTCPeerConnection({ iceServers });
        const found = [];
        call.addEventListener('icecandidate', ({ candidate }) => {
          if (candidate) found.push(candidate.candidate);
          else resolve(found);
        });
        call.createDataChannel('data');
        void call.setLocalDescription();
      })`,
    );
    // Whoever has found no way out of the computer cannot call a host that is named later either.
    expect([await gathered, heard]).toEqual([[], []]);
    udp.close();
    tcp.close();
  });

  it('stays where it is and opens no window; the program hears where it wanted to go', async () => {
    const window = await shell.open();
    const wanted: string[] = [];
    window.on('leave', (url) => wanted.push(url));
    const click = (href: string, target = '') => `{
      const link = Object.assign(document.createElement('a'), { href: '${href}', target: '${target}' });
      document.body.append(link);
      link.click();
    }`;
    // The scripts come with their own braces, which become the body of the arrow function. `void`
    // keeps its result from being sent back.
    const go = (script: string) => inPage(window, `void (() => ${script})()`);
    await go(`{ location.href = 'https://example.com/script'; }`);
    await go(click('https://example.com/link'));
    await go(click('mailto:someone@example.com'));
    await go(click('https://example.com/blank', '_blank'));
    expect(await inPage(window, `String(window.open('https://example.com/open'))`)).toBe('null');
    await go(`{ location.href = URL.createObjectURL(new Blob(['<p>'], { type: 'text/html' })); }`);
    await go(`{ location.href = 'file:///etc/passwd'; }`);
    await go(`{ location.href = 'chrome://settings/'; }`);
    expect(await inPage(window, 'location.href')).toBe('https://corvane.localhost/');
    // The first six addresses must be exact and in order. From index 6 on the list is compared
    // with itself, so it makes no difference whether the attempts at `file:` and `chrome:` are
    // reported.
    expect(wanted).toEqual([
      'https://example.com/script',
      'https://example.com/link',
      'mailto:someone@example.com',
      'https://example.com/blank',
      'https://example.com/open',
      expect.stringMatching(/^blob:/),
      ...wanted.slice(6),
    ]);
    // The events show only what was reported; the browser's own list of targets shows that no page
    // exists beyond the windows the shell knows.
    const { targetInfos } = await shell.windows.browser!.send('Target.getTargets');
    expect(targetInfos.filter(({ type }) => type === 'page')).toHaveLength(shell.windows.all.length);
    await window.destroy();
  });

  it('gets no permission but to copy text on a click', async () => {
    // Each entry settles as `granted` or `denied` instead of rejecting, since one rejection would
    // fail the whole `Promise.all` and hide the other answers.
    const asked = await inPage(
      first,
      `Promise.all([
        Notification.requestPermission(),
        new Promise((r) => navigator.geolocation.getCurrentPosition(() => r('granted'), () => r('denied'))),
        navigator.clipboard.readText().then(() => 'granted', () => 'denied'),
        navigator.clipboard.writeText('copied').then(() => 'granted', () => 'denied'),
      ])`,
    );
    expect(asked).toEqual(['denied', 'denied', 'denied', 'granted']);
  });

  it('learns the path of a dropped file at once, whatever its name', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'corvane-drop-'));
    // Quotes, spaces, a dash, an umlaut and an emoji would each show up a path that was badly
    // quoted or encoded on its way into the page.
    const path = join(folder, `it's "a" file – ü 🙂.txt`);
    writeFileSync(path, 'x');
    const window = await shell.open();
    // A page gets a `drop` only where it has cancelled `dragover`, hence the first listener. The
    // path is asked for within the drop event itself, three times, which is why it is expected
    // three times.
    await inPage(
      window,
      `void (globalThis.dropped = new Promise((resolve) => {
        document.addEventListener('dragover', (event) => event.preventDefault());
        document.addEventListener('drop', (event) => {
          event.preventDefault();
          const files = [...event.dataTransfer.files];
          // One look right after the other.
          resolve([1, 2, 3].flatMap(() => door.pathsForFiles(files)));
        });
      }))`,
    );
    const drag = (type: 'dragEnter' | 'dragOver' | 'drop') =>
      window.page.session!.send('Input.dispatchDragEvent', {
        type,
        x: 100,
        y: 100,
        data: { items: [], files: [path], dragOperationsMask: 1 },
      });
    await drag('dragEnter');
    await drag('dragOver');
    await drag('drop');
    expect(await inPage(window, 'dropped')).toEqual([path, path, path]);
    // A File made by a script has no path, and a string is no file. Both give an empty string, so
    // the results keep the positions of what was passed in.
    expect(await inPage(window, `door.pathsForFiles([new File(['x'], 'made here'), 'no file'])`)).toEqual([
      '',
      '',
    ]);
    await window.destroy();
    rmSync(folder, { recursive: true });
  });
});

describe('a window', () => {
  it('opens although the last one before it is just closing', async () => {
    // The shared shell would not do: its `first` stays open, so there the closing window would
    // never be the last.
    await using own = testWindows();
    const last = await own.open();
    // Not awaited, so that the next window is asked for while this one is still going.
    const closed = last.destroy();
    const next = await own.open();
    await closed;
    expect(await inPage(next, 'document.title')).toBe('Test');
    await next.destroy();
    expect(await inPage(await own.open(), 'document.title')).toBe('Test');
  });

  it('asks before it closes, and can be held back', async () => {
    const window = await shell.open();
    // `once` makes the listener refuse only the first attempt. The second `close` meets no
    // listener, so `mayClose` finds nothing prevented and lets the window go.
    const held = new Promise((resolve) =>
      window.once('close', (event) => {
        event.preventDefault();
        resolve(undefined);
      }),
    );
    // This settles even when the window stays, as `close` only asks; whether it was held back
    // shows in `held` and in the checks after it.
    await window.close();
    await held;
    expect(window.isDestroyed).toBe(false);
    expect(await inPage(window, '1')).toBe(1);

    const closed = once(window, 'closed');
    await window.close();
    await closed;
    expect(window.isDestroyed).toBe(true);
  });

  it('tells when its page has died, and can load another', async () => {
    const window = await shell.open();
    const crashed = new Promise((resolve) => window.once('crashed', resolve));
    // A page that crashes may break off its own answer, so the call is not awaited and its failure
    // is swallowed. The `crashed` event is what counts.
    window.page.session!.send('Page.crash').catch(() => {});
    expect(await crashed).toMatchObject({ reason: 'crashed' });
    const loaded = once(window, 'loaded');
    await window.load('data:text/html,<title>Sorry</title>');
    await loaded;
    expect(await inPage(window, 'document.title')).toBe('Sorry');
    await window.destroy();
  });

  it('covers its parent, whose input waits until it is closed', async () => {
    const parent = await shell.open();
    await inPage(parent, `void addEventListener('mousedown', () => { globalThis.clicked = true; })`);
    const press = () =>
      parent.page.session!.send('Input.dispatchMouseEvent', {
        type: 'mousePressed',
        x: 5,
        y: 5,
        button: 'left',
      });
    const child = await shell.open({ parent, width: 300, height: 200 });
    // Not awaited: the test relies only on what the page noticed, not on when the browser answers
    // for input to a covered page.
    void press();
    expect(await inPage(parent, 'globalThis.clicked === true')).toBe(false);
    await child.destroy();
    // The browser may drop what comes in the moment in which it lets input through again.
    const isClicked = async () => {
      await press();
      return await inPage(parent, 'globalThis.clicked === true');
    };
    // Each try presses again, so a press lost in the moment of uncovering does not fail the test.
    await expect.poll(isClicked).toBe(true);
    await parent.destroy();
  });

  it.runIf(hasScreen)('stays small and out of the way until it is revealed, if it has no height', () =>
    withScreen(async (display) => {
      // Has to come before `testWindows`, because the browser gets its display from the
      // environment in which it is started.
      vi.stubEnv('DISPLAY', display);
      onTestFinished(() => void vi.unstubAllEnvs());
      await using own = testWindows(...onScreen);
      const parent = await own.open({ width: 600, height: 500 });
      const over = (await parent.bounds()) as { left: number; top: number };
      for (const height of [140, 200]) {
        // Without a height `open` skips `#place`, so the window keeps the small size it was opened
        // with until `reveal`.
        const window = await own.open({ parent, width: 400, height: undefined });
        const { width = 0, height: first = 0 } = (await window.bounds())!;
        expect([width < 100, first < 100]).toEqual([true, true]);
        await window.reveal(height);
        // The parent is 600 by 500, so a width of 400 leaves (600 - 400) / 2 = 100 on the left. A
        // height of 140 puts it (500 - 140) / 3 = 120 below the parent's top, one of 200 puts it
        // 100 below.
        const place = { left: over.left + 100, top: over.top + Math.round((500 - height) / 3) };
        await expect.poll(() => window.bounds()).toMatchObject({ ...place, width: 400, height });
        await window.destroy();
      }
    }),
  );

  it('opens within a small screen, and maximised when it was left so', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'corvane-maximised-'));
    // Runs after the test function has ended, and so after `await using` has disposed of both
    // shells; the folder is no longer wanted by a browser then.
    onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 3 }));
    // The later of two profile folders counts.
    const flags = ['--screen-info={1000x500}', `--user-data-dir=${folder}`];
    await using before = testWindows(...flags);
    const left = await before.open({ width: 1200, height: 800 });
    // 1200 by 800 was asked for on a screen of 1000 by 500, so the window is cut down to the
    // screen and starts at its corner.
    expect(await left.bounds()).toEqual({ left: 0, top: 0, width: 1000, height: 500, windowState: 'normal' });
    const { targetId } = left.page.session!;
    const { windowId } = await before.windows.browser!.send('Browser.getWindowForTarget', { targetId });
    const bounds = { windowState: 'maximized' } as const;
    await before.windows.browser!.send('Browser.setWindowBounds', { windowId, bounds });
    // `show` restores only a minimised window. Setting the state to normal without looking would
    // undo the maximising here.
    await left.show();
    expect(await left.bounds()).toMatchObject(bounds);
    await left.destroy();
    // The next browser uses the same profile folder, so this one has to be finished with it first.
    await before.windows.end();

    await using later = testWindows(...flags);
    const opened = await later.open({ width: 1200, height: 800 });
    // The profile remembers the state of the last window. `#place` leaves a maximised window
    // without a parent as it is, so the 1200 by 800 is not applied.
    expect(await opened.bounds()).toMatchObject(bounds);
  });

  it('has a menu of its own for text, which cuts, copies and pastes', async () => {
    const body = Buffer.from('<!doctype html><title>Test</title><input value="moved" autofocus><textarea>');
    const headers = { 'content-type': 'text/html' };
    const window = await shell.open({ content: async () => ({ status: 200, headers, body }) });
    // Without a selection there would be nothing to cut, and the same number of steps would lead
    // to another entry.
    await inPage(window, `void document.querySelector('input').select()`);
    const { send } = window.page.session!;
    const choose = async (field: string, downs: number) => {
      const at = (await inPage(
        window,
        `(() => {
        const { x, y } = document.querySelector('${field}').getBoundingClientRect();
        return { x: x + 5, y: y + 5 };
      })()`,
      )) as { x: number; y: number };
      const event = { ...at, button: 'right' as const, clickCount: 1 };
      await send('Input.dispatchMouseEvent', { type: 'mousePressed', ...event });
      await send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...event });
      // Keys sent before the menu is open would go to the field instead.
      await expect.poll(() => inPage(window, `!!document.querySelector(':popover-open')`)).toBe(true);
      for (const key of [...Array(downs).fill('ArrowDown'), 'Enter'])
        await send('Input.dispatchKeyEvent', { type: 'keyDown', key });
    };
    const texts = () =>
      inPage(window, `[...document.querySelectorAll('input, textarea')].map(({ value }) => value)`);
    // With text selected, one step down reaches the entry that cuts: the input is emptied and its
    // text lies on the clipboard.
    await choose('input', 1);
    await expect.poll(texts).toEqual(['', '']);
    // There is nothing to cut or copy.
    await choose('textarea', 1);
    await expect.poll(texts).toEqual(['', 'moved']);
    await window.destroy();
  });

  it('keeps its storage to itself when it is private, and runs no scripts when told so', async () => {
    // Written by a window of the common profile at the same origin, so null in the private window
    // can only come from separate storage.
    await inPage(first, `void localStorage.setItem('kept', 'yes')`);
    const folder = mkdtempSync(join(tmpdir(), 'corvane-private-'));
    // Sends new temporary folders to one of the test's own, so that the count of profiles is not
    // disturbed by others in the system's folder.
    vi.stubEnv('TMPDIR', folder);
    onTestFinished(() => {
      vi.unstubAllEnvs();
      rmSync(folder, { recursive: true });
    });
    const apart = await shell.open({ private: true });
    expect(await inPage(apart, `localStorage.getItem('kept')`)).toBeNull();
    const profiles = () => readdirSync(folder).filter((name) => name.startsWith('corvane-window-'));
    expect(profiles()).toHaveLength(1);
    await apart.destroy();
    // Polled, since the folder may be removed a little after `destroy` has settled.
    await expect.poll(profiles).toEqual([]);

    const content: Content = async ({ pathname }) => ({
      status: 200,
      headers: { 'content-type': pathname === '/' ? 'text/html' : 'text/javascript' },
      body: Buffer.from(
        pathname === '/' ? '<title>still</title><script src="/run.js"></script>' : 'document.title = "ran"',
      ),
    });
    const titles = await Promise.all(
      [true, false].map(async (scripts) => {
        const window = await shell.open({ content, scripts });
        // The title comes from the browser's list of targets, so the check needs no script to run
        // in a page whose scripts are switched off.
        const { targetInfos } = await shell.windows.browser!.send('Target.getTargets');
        const { title } = targetInfos.find(({ targetId }) => targetId === window.page.session!.targetId)!;
        await window.destroy();
        return title;
      }),
    );
    expect(titles).toEqual(['ran', 'still']);
  });

  it('waits for its profile when a browser that was left behind still has it', async () => {
    await using later = testWindows();
    const flags = ['--headless=new', '--no-sandbox', `--user-data-dir=${later.profileFolder}`, 'about:blank'];
    const left = spawn(findBrowser(), flags, { stdio: 'ignore' });
    // `lstatSync` looks at the link itself; the lock is a link whose target need not exist, and
    // following it would fail. Each throw means another try, for up to 30 seconds.
    await vi.waitFor(() => lstatSync(join(later.profileFolder, 'SingletonLock')), 30_000);
    // The other browser lives on for half a second, so `open` starts while the profile is still
    // taken and has to wait for it.
    setTimeout(() => left.kill(), 500);
    expect(await inPage(await later.open(), '1')).toBe(1);
  });

  it('takes no notice of a lock that was left before the computer got another name', async () => {
    await using later = testWindows();
    // The target of the link names another host, as a lock does that was made under the computer's
    // former name.
    symlinkSync('elsewhere-1', join(later.profileFolder, 'SingletonLock'));
    expect(await inPage(await later.open(), '1')).toBe(1);
  });

  it.skipIf(process.platform === 'win32')(
    'runs in a browser that has none of the program’s keys',
    async () => {
      await using later = testWindows();
      const [noted, program] = ['noted', 'program'].map((name) => join(later.profileFolder, name));
      writeFileSync(program!, `#!/bin/sh\nenv > '${noted}'\nexec '${findBrowser()}' "$@"\n`, { mode: 0o700 });
      vi.stubEnv('CORVANE_BROWSER', program);
      vi.stubEnv('AWS_SECRET_ACCESS_KEY', 'kept to the program');
      onTestFinished(() => void vi.unstubAllEnvs());
      await later.open();
      // Finding PATH shows that the environment was really recorded; an empty file would pass the
      // next check without proving anything.
      expect(readFileSync(noted!, 'utf8')).toMatch(/^PATH=/m);
      expect(readFileSync(noted!, 'utf8')).not.toContain('kept to the program');
    },
  );

  it('tells when a process behind the windows was killed', async () => {
    await using later = testWindows();
    await later.open();
    const browser = later.windows.browser!;
    const gone: GoneHelper[] = [];
    later.windows.on('process-gone', (process) => gone.push(process));
    // The spy still lets the calls through. It is set before `watchGpuProcess` starts, so that the
    // answers to that watcher's questions are recorded too.
    const { results } = vi.spyOn(browser, 'send').mock;
    const looks = () => results.map(({ value }) => value);
    watchGpuProcess(browser, (process) => gone.push(process), 50);
    // Looks the process up anew by its type. SIGKILL cannot be caught, so the process has no
    // chance to announce its end.
    const kill = async (type: string) => {
      const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
      process.kill(processInfo.find((info) => info.type === type)!.id, 'SIGKILL');
    };
    // Only what was seen before can be missed.
    await expect.poll(async () => JSON.stringify(await Promise.all(looks()))).toContain('"GPU"');
    await kill('GPU');
    await expect.poll(() => gone).toEqual([{ type: 'GPU' }]);
    await kill('browser');
    // The first entry is the GPU process from before; exactly one more may follow, with the signal
    // as its reason.
    await expect.poll(() => gone.slice(1)).toEqual([{ type: 'Browser', reason: 'SIGKILL' }]);
  });

  it('gives the program the clipboard', async () => {
    const clipboard = new Clipboard(shell.windows);
    // An ordinary string in single quotes, so `${x}` stays as written. Quotes, the backtick, the
    // line break and the emoji would expose text pasted unescaped into a script.
    const text = 'héllo\n🙂 "quoted" `${x}`';
    expect(await clipboard.writeText(text)).toBe(text);
    expect(await clipboard.readText()).toBe(text);
  });
});
