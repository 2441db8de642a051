import type { EventDeclaration, Unsubscribe } from '../declare.ts';
import type { Door, Listener } from '../door.ts';

/** Calls back with the value of each event, through a listener of its own, which the answer removes. */
export function subscribe<Payload>(
  door: Door,
  { channel }: EventDeclaration<Payload>,
  callback: (payload: Payload) => void,
): Unsubscribe {
  return listen(door, channel, (payload: Payload) => callback(payload));
}

/** Two members of which one ends the latest subscription that the other began with the same listener. */
export function pairedMembers<Payload>(door: Door, event: EventDeclaration<Payload>) {
  const ends = new WeakMap<(payload: Payload) => void, Unsubscribe>();
  return {
    on(listener: (payload: Payload) => void): void {
      ends.set(listener, subscribe(door, event, listener));
    },
    off(listener: (payload: Payload) => void): void {
      ends.get(listener)?.();
    },
  };
}

/**
 * Two members for several events: they are told the channel, and do nothing for any other than these. The latest event is
 * kept until somebody listens to its channel.
 */
export function channelMembers(door: Door, events: readonly EventDeclaration[]) {
  const channels = new Set(events.map(({ channel }) => channel));
  let kept: { channel: string; values: never[] } | undefined;
  const unheard = new Map<string, Unsubscribe>();
  for (const channel of channels) {
    const keep = (...values: never[]) => {
      kept = { channel, values };
    };
    unheard.set(channel, listen(door, channel, keep));
  }
  return {
    on(channel: string, callback: Listener): Unsubscribe {
      if (!channels.has(channel)) return () => {};
      const end = listen(door, channel, (...values) => callback(...values));
      unheard.get(channel)?.();
      if (kept?.channel === channel) {
        const { values } = kept;
        kept = undefined;
        callback(...values);
      }
      return end;
    },
    off(channel: string, listener: Listener): void {
      if (channels.has(channel)) door.off(channel, listener);
    },
  };
}

function listen(door: Door, channel: string, listener: Listener): Unsubscribe {
  door.on(channel, listener);
  return () => door.off(channel, listener);
}
