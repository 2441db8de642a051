import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '@corvane/shell/browser/findBrowser.ts';
import { Appearance } from '@corvane/shell/windows/appearance.ts';
import type { Answer } from '@corvane/shell/windows/content.ts';
import { contentSecurityPolicy } from '@corvane/shell/windows/content.ts';
import type { ShellWindow, WindowOptions } from '@corvane/shell/windows/window.ts';
import { Windows } from '@corvane/shell/windows/windows.ts';

/** A bridge that leaves the whole door to the page, as `door`. */
const openBridge = 'var corvaneBridge = { start(door) { globalThis.door = door; } };';

export interface TestWindows extends AsyncDisposable {
  windows: Windows;
  profileFolder: string;
  /** Opens a window on a small page and settles when it has loaded. */
  open(options?: Partial<WindowOptions>): Promise<ShellWindow>;
}

/** Flags for `testWindows` that put them on a screen, as users have them. */
export const onScreen = ['--ozone-platform=x11'];

/** Real windows in this process, with a browser that needs no screen and a fresh profile. */
export function testWindows(...browserFlags: string[]): TestWindows {
  const isOnScreen = onScreen.every((flag) => browserFlags.includes(flag));
  const profileFolder = mkdtempSync(join(tmpdir(), 'corvane-windows-'));
  const windows = new Windows({
    program: findBrowser,
    profileFolder,
    browserFlags: [...(isOnScreen ? [] : ['--headless=new', '--screen-info={1600x1000}']), ...browserFlags],
    appearance: new Appearance(profileFolder),
    door: readFileSync(join(import.meta.dirname, '..', '..', 'build', 'door.js'), 'utf8'),
  });
  return {
    windows,
    profileFolder,
    async open(options) {
      const window = windows.open({
        title: 'Test',
        width: 800,
        height: 600,
        bridge: openBridge,
        content: async () => page('<!doctype html><title>Test</title><h1>Test</h1>'),
        ...options,
      });
      const failed = Promise.withResolvers<never>();
      windows.once('failed', failed.reject);
      await Promise.race([once(window, 'loaded'), failed.promise]);
      windows.off('failed', failed.reject);
      return window;
    },
    async [Symbol.asyncDispose]() {
      await windows.end();
      rmSync(profileFolder, { recursive: true, force: true, maxRetries: 3 });
    },
  };
}

function page(html: string): Answer {
  const headers = { 'content-type': 'text/html', 'content-security-policy': contentSecurityPolicy() };
  return { status: 200, headers, body: Buffer.from(html) };
}

/** Runs a script in a window's page as if the user had just clicked, and answers what it comes to. */
export async function inPage(window: ShellWindow, script: string): Promise<unknown> {
  const { result, exceptionDetails } = await window.page.session!.send('Runtime.evaluate', {
    expression: `(async () => ${script})()`,
    awaitPromise: true,
    returnByValue: true,
    userGesture: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  return result.value;
}
