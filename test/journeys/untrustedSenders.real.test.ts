/*
 * Opens two windows that share one request registry and shows that the guard answers only the
 * current top document of the window named as main. The same question comes from the main window,
 * another window, an iframe inside the main one and the reloaded page. Last, an event kept from
 * before the reload is answered by hand and has to be refused.
 */
import { once } from 'node:events';
import { installTrustedIpcGuard } from '@corvane/main/app/ipcSecurity.ts';
import type { RequestEvent } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { inPage, testWindows } from '../support/testWindows.ts';

it("answers the main window's own document and nobody else", async () => {
  await using shell = testWindows();
  const requests = new RequestRegistry();
  // `main` is assigned only further down, so the guard gets a function; calling it before that
  // would throw a ReferenceError.
  installTrustedIpcGuard(requests, () => main);
  const answered: RequestEvent[] = [];
  requests.handle('secret', (event) => {
    answered.push(event);
    return 'told';
  });
  const main = await shell.open({ requests });
  const other = await shell.open({ requests });
  // A refusal is turned into its message, so that both outcomes come back as plain text.
  const ask = `door.invoke('secret').catch((error) => error.message)`;
  const refused = 'Untrusted IPC sender';

  expect(await inPage(main, ask)).toBe('told');
  expect(await inPage(other, ask)).toBe(refused);
  const embedded = `new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.srcdoc = '<p>';
    frame.onload = () => resolve(frame.contentWindow.${ask});
    document.body.append(frame);
  })`;
  expect(await inPage(main, embedded)).toBe(refused);

  // Listens before the reload starts, or the event could pass unheard.
  const reloaded = once(main, 'loaded');
  await main.page.reload();
  await reloaded;
  expect(await inPage(main, ask)).toBe('told');
  // A request that the document before the reload had sent, and that comes in only now.
  await expect(requests.answer(answered[0]!, undefined)).rejects.toThrow(refused);
});
