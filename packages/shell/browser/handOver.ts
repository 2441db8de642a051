import { readlinkSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';

/**
 * Passes a start's arguments on to the browser that runs with a profile, as a second start of it would: the browser
 * listens for them. Without that start a window is there several times as fast. False when they were not taken.
 */
export async function handOver(profileFolder: string, command: readonly string[]): Promise<boolean> {
  try {
    // The link leads to a short path: a socket can have no long one.
    const socket = connect(readlinkSync(join(profileFolder, 'SingletonSocket')));
    socket.setTimeout(2_000, () => socket.destroy());
    socket.end(['START', process.cwd(), ...command].join('\0'));
    return (await text(socket)) === 'ACK';
  } catch {
    // There is no such link on Windows.
    return false;
  }
}
