/*
 * Shows notifications through the desktop's notification service, over one bus connection that all
 * of them share. The first notification opens it and starts listening; the id each call returns
 * leads a later signal to its callback. When the connection closes, everything is forgotten and
 * the next notification connects anew.
 */
import type { MessageBus } from 'dbus-native';
import type { DesktopNotification } from './desktopNotification.ts';
import { connectToSessionBus, listenOnBus } from './sessionBus.ts';

const notifications = 'org.freedesktop.Notifications';
const object = { path: '/org/freedesktop/Notifications', interface: notifications };

/** Shows notifications on a Linux desktop. `name` is the program's. */
export function createBusNotifier(name: string): (notification: DesktopNotification) => Promise<void> {
  /** What clicks on the notifications do that can be clicked, by their ids. */
  const onClicks = new Map<number, () => void>();
  // The promise is kept, not the bus, so notifications sent at the same time share one attempt to
  // connect.
  let connected: Promise<MessageBus> | undefined;

  const connect = async () => {
    const bus = await connectToSessionBus();
    bus.connection.on('close', forget);
    await listenOnBus(bus, object, {
      ActionInvoked: (id: number) => onClicks.get(id)?.(),
      NotificationClosed: (id: number) => onClicks.delete(id),
    });
    return bus;
  };
  const forget = () => {
    connected = undefined;
    onClicks.clear();
  };

  return async ({ title, body, isSilent = false, onClick }) => {
    connected ??= connect();
    // A failed attempt must not stay in `connected`, or every later notification would fail with
    // the same error.
    const bus = await connected.catch((error) => {
      forget();
      throw error;
    });
    // The body may hold markup.
    const text = body.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
    // A key and its label; `default` stands for a click on the notification itself.
    const actions = onClick ? ['default', 'Open'] : [];
    const hints = isSilent ? [['suppress-sound', ['b', true]]] : [];
    // In the body, 0 replaces no earlier notification and -1 leaves the duration to the desktop.
    const id = await bus.invoke<number>({
      destination: notifications,
      ...object,
      member: 'Notify',
      signature: 'susssasa{sv}i',
      body: [name, 0, '', title, text, actions, hints, -1],
    });
    if (onClick) onClicks.set(id, onClick);
  };
}
