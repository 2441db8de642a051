import type { ChooserRequests, MessageBoxRequests } from '../messages.ts';

interface Requests extends ChooserRequests, MessageBoxRequests {
  /** Tells that the page works. */
  built(): void;
  /** Shows the window, as high as this; until then it is out of the way. */
  show(height: number): void;
}

/** Asks the main process. The function was put into the page before any of its scripts ran. */
export function ask<Name extends keyof Requests>(
  name: Name,
  ...input: Parameters<Requests[Name]>
): Promise<Awaited<ReturnType<Requests[Name]>>> {
  const { ask: send } = globalThis as unknown as { ask(name: string, input: unknown): Promise<never> };
  return send(name, input[0]);
}
