import type { Client, Requests } from '@corvane/bridge/declare.ts';
import type { Frame, Page, RequestRegistry } from '@corvane/shell';

/** For tests: what the window has for a topic, answered by these handlers. */
export function clientOf<Topic extends Requests>(
  registry: Pick<RequestRegistry, 'answer'>,
  topic: Topic,
  page: Pick<Page, 'send'> = { send() {} },
  frame: Frame | null = null,
): Client<Topic> {
  const members = Object.entries(topic).map(([name, { channel, pack }]) => [
    name,
    (...args: never[]) => registry.answer({ channel, page: page as Page, frame }, pack(...args)),
  ]);
  return Object.fromEntries(members);
}
