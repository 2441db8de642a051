/*
 * Carries one tool call over a socket: it reads address and token from the data folder, sends one
 * line of JSON, gathers what comes back until the connection closes, and parses it. Failures of
 * reading, connecting or parsing become answers with `isError` instead of rejections.
 */
import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { doorFiles } from '../agentDoor.ts';
import type { AgentAnswer, AgentCall } from '../agentTools.ts';

const failed = (text: string): AgentAnswer => ({ text, isError: true });
const closed = failed(
  'Corvane does not run, or does not let assistants in. Ask the user to start it, and to turn on AI agent access in Operate.',
);
const hungUp = failed('Corvane has ended the call. Nothing was changed, unless the user had agreed already.');

/** Passes a call on to the program that runs now, and waits for its answer, or until the assistant gives up. */
export function callProgram(
  userDataFolder: string,
  call: AgentCall,
  signal: AbortSignal,
): Promise<AgentAnswer> {
  const files = doorFiles(userDataFolder);
  let address: string;
  let token: string;
  try {
    address = readFileSync(files.address, 'utf8');
    token = readFileSync(files.token, 'utf8');
  } catch {
    return Promise.resolve(closed);
  }
  return new Promise((resolve) => {
    let text = '';
    // Tells the failures apart: without a connection nothing was sent, while after it a change may
    // already have been made.
    let isConnected = false;
    const socket = connect(address, () => {
      isConnected = true;
      socket.write(`${JSON.stringify({ token, ...call })}\n`);
    });
    // Destroying the socket leads to `close`, where the promise is settled for every outcome.
    const giveUp = () => socket.destroy();
    signal.addEventListener('abort', giveUp);
    socket
      .setEncoding('utf8')
      .on('data', (chunk) => {
        text += chunk;
      })
      .on('error', giveUp)
      .on('close', () => {
        signal.removeEventListener('abort', giveUp);
        // A reply that is empty or cut off does not parse.
        try {
          resolve(JSON.parse(text));
        } catch {
          resolve(isConnected ? hungUp : closed);
        }
      });
  });
}
