import type { Unsubscribe } from '../declare.ts';

type Callback = (link: string) => void;

/** Brings links to the one who listens, and keeps the latest while nobody does. */
export function createDeepLinkDelivery() {
  let listener: Callback | undefined;
  let pending: string | undefined;
  return {
    receive(link: string): void {
      if (listener) listener(link);
      else pending = link;
    },
    /** Takes the place of an earlier listener, and hands over a link that waits before it returns. */
    subscribe(callback: Callback): Unsubscribe {
      listener = callback;
      const waiting = pending;
      pending = undefined;
      if (waiting !== undefined) callback(waiting);
      return () => {
        if (listener === callback) listener = undefined;
      };
    },
  };
}
