import { messageOf } from '../../errors/messageOf.ts';

/** Runs every step, also after one has failed, and answers the messages of those that did. */
export async function attemptAll(steps: readonly (() => unknown)[]): Promise<string[]> {
  const messages: string[] = [];
  for (const step of steps) {
    try {
      await step();
    } catch (error) {
      messages.push(messageOf(error));
    }
  }
  return messages;
}
