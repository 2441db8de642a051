import { setTimeout as sleep } from 'node:timers/promises';

/** In milliseconds, between two looks for messages. */
const interval = 20;

/**
 * Waits for messages of a queue. Moto would answer nobody else meanwhile, and would hand them to a client that has gone.
 * `ask` sends a request's body to it.
 */
export async function longPoll(
  body: string,
  ask: (body: string) => Promise<Response>,
  gone: AbortSignal,
): Promise<Response> {
  const { WaitTimeSeconds = 0, ...input } = JSON.parse(body);
  const end = performance.now() + WaitTimeSeconds * 1000;
  for (;;) {
    const reply = await ask(JSON.stringify({ ...input, WaitTimeSeconds: 0 }));
    const isOver = !reply.ok || performance.now() >= end;
    if (isOver || (await reply.clone().text()).includes('ReceiptHandle')) return reply;
    await sleep(interval, undefined, { signal: gone });
  }
}
