import type { Browser, Session, SessionListener } from '../browser/browser.ts';
import type { Windows } from './windows.ts';

const address = 'https://clipboard.localhost/';

/** The system's clipboard, for plain text. It is reached through the browser, so a window must be open. */
export class Clipboard {
  readonly #windows: Windows;
  /** The hidden page of each browser that may use the clipboard. */
  readonly #pages = new WeakMap<Browser, Promise<Session>>();

  constructor(windows: Windows) {
    this.#windows = windows;
  }

  /** Puts a text on the clipboard and answers what the clipboard holds right afterwards. */
  writeText(text: string): Promise<string> {
    return this.#run(
      `navigator.clipboard.writeText(${JSON.stringify(text)}).then(() => navigator.clipboard.readText())`,
    );
  }

  readText(): Promise<string> {
    return this.#run('navigator.clipboard.readText()');
  }

  async #run(expression: string): Promise<string> {
    const browser = this.#windows.browser;
    if (!browser) throw new Error('The clipboard cannot be reached while no window is open.');
    const opened = this.#pages.get(browser) ?? openPage(browser);
    this.#pages.set(browser, opened);
    const { result, exceptionDetails } = await (await opened).send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error('The clipboard could not be reached.');
    return String(result.value);
  }
}

/** Only a page at a secure address of its own, allowed to and with the focus, may read the clipboard. */
async function openPage(browser: Browser): Promise<Session> {
  const loaded = Promise.withResolvers<void>();
  const listener: SessionListener = {
    onNotice(notice) {
      if (notice.method === 'Page.loadEventFired') loaded.resolve();
      if (notice.method !== 'Fetch.requestPaused') return;
      const { requestId } = notice.params;
      const responseHeaders = [{ name: 'content-type', value: 'text/html' }];
      session
        .send('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders })
        .catch(loaded.reject);
    },
    onGone: () => loaded.reject(new Error('The clipboard could not be reached.')),
  };
  const session = await browser.openHiddenPage(listener);
  for (const name of ['clipboard-read', 'clipboard-write']) {
    await browser.send('Browser.setPermission', {
      permission: { name },
      setting: 'granted',
      origin: address,
    });
  }
  await session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  await session.send('Page.enable', {});
  await session.send('Fetch.enable', {});
  await session.send('Page.navigate', { url: address });
  await loaded.promise;
  return session;
}
