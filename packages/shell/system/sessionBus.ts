import type { MessageBus } from 'dbus-native';

/** In milliseconds: whoever does not answer by then hangs. */
const longestCall = 5_000;

/**
 * Connects to the bus on which the programs of a Linux desktop speak to each other; fails where there is none. The
 * connection ends with the desktop session at the latest, which `bus.connection` tells by `close`.
 */
export async function connectToSessionBus(): Promise<MessageBus> {
  // Not every user needs it, and it takes long to load.
  const { default: dbus } = await import('dbus-native');
  const bus = dbus.sessionBus({ plainValues: true, timeout: longestCall });
  // A failure shows in the calls, which end with the connection. Without a listener it would end the program too.
  bus.connection.on('error', () => {});
  bus.connection.on('handlerError', (error) => console.warn('[bus] A message could not be handled', error));
  await bus.getId();
  return bus;
}

/** An interface of an object on the bus; `arg0` limits its signals to those that begin with this value. */
interface Signals {
  path: string;
  interface: string;
  arg0?: string;
}

/** Hears signals by their names. */
export async function listenOnBus(
  bus: MessageBus,
  signals: Signals,
  listeners: Record<string, (...values: never[]) => void>,
): Promise<void> {
  for (const [name, listener] of Object.entries(listeners)) {
    const event = bus.mangle(signals.path, signals.interface, name);
    bus.signals.on(event, (values: never[] = []) => listener(...values));
  }
  const rule = Object.entries({ type: 'signal', ...signals }).map(([key, value]) => `${key}='${value}'`);
  await bus.addMatch(rule.join());
}
