/*
 * Plays the running browser with a socket server in a temporary profile folder, and checks what
 * handOver sends and how it reads the replies.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { handOver } from './handOver.ts';

it.skipIf(process.platform === 'win32')(
  'passes a start on to the running browser, and tells when that did not take it',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'corvane-hand-over-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const command = ['chromium', '--app=data:text/html,a b'];
    // No SingletonSocket link is there yet: reading it throws, which counts as not taken.
    expect(await handOver(folder, command)).toBe(false);

    const heard: string[] = [];
    // One reply for each connection, in this order; anything but ACK means that the start was not
    // taken.
    const replies = ['ACK', 'SHUTDOWN'];
    const browser = createServer((socket) =>
      socket.setEncoding('utf8').once('data', (said: string) => {
        heard.push(said);
        socket.end(replies.shift()!);
      }),
    );
    await once(browser.listen(join(folder, 'socket')), 'listening');
    symlinkSync(join(folder, 'socket'), join(folder, 'SingletonSocket'));
    expect([await handOver(folder, command), await handOver(folder, command)]).toEqual([true, false]);
    // Zero bytes part the fields, so the space within an argument survives.
    expect(heard[0]).toBe(`START\0${process.cwd()}\0chromium\0--app=data:text/html,a b`);
    browser.close();
  },
);
