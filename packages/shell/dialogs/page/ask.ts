import type { ChooserContent, ChooserRequests, MessageBoxContent, MessageBoxRequests } from '../messages.ts';

interface Requests extends Omit<ChooserRequests, 'content'>, Omit<MessageBoxRequests, 'content'> {
  content(): MessageBoxContent | ChooserContent;
}

/** Asks the main process. The function was put into the page before any of its scripts ran. */
export function ask<Name extends keyof Requests>(
  name: Name,
  ...input: Parameters<Requests[Name]>
): Promise<Awaited<ReturnType<Requests[Name]>>> {
  const { ask: send } = globalThis as unknown as { ask(name: string, input: unknown): Promise<never> };
  return send(name, input[0]);
}
