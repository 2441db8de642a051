import type { MessageBus } from 'dbus-native';
import { listenOnBus } from '../system/sessionBus.ts';

const watcher = 'org.kde.StatusNotifierWatcher';
const watcherObject = { path: '/StatusNotifierWatcher', interface: watcher };
const busObject = { path: '/org/freedesktop/DBus', interface: 'org.freedesktop.DBus' };

/** In milliseconds: a panel that starts anew is back by then. */
const longestRestart = 10_000;

/**
 * Registers an icon with each panel that comes, by the icon's name on the bus, and tells whether there is one to show it.
 */
export async function watchPanel(
  bus: MessageBus,
  icon: string,
  onShown: (isShown: boolean) => void,
): Promise<void> {
  let recheck: NodeJS.Timeout | undefined;
  const look = async () => {
    const isShown = await hasPanel(bus);
    clearTimeout(recheck);
    if (isShown) return onShown(true);
    recheck = setTimeout(async () => {
      // GNOME takes all icons away while the screen is locked.
      if (await isScreenLocked(bus)) await look();
      else onShown(false);
    }, longestRestart);
  };
  const register = async () => {
    const registration = { member: 'RegisterStatusNotifierItem', signature: 's', body: [icon] };
    // Without a panel nobody takes it.
    await bus.invoke({ destination: watcher, ...watcherObject, ...registration }).catch(() => {});
    await look();
  };
  bus.connection.on('close', () => clearTimeout(recheck));
  await listenOnBus(bus, { ...busObject, arg0: watcher }, { NameOwnerChanged: () => void register() });
  await listenOnBus(bus, watcherObject, {
    StatusNotifierHostRegistered: () => void look(),
    StatusNotifierHostUnregistered: () => void look(),
  });
  await register();
}

async function hasPanel(bus: MessageBus): Promise<boolean> {
  const { path } = watcherObject;
  const property = [watcher, 'IsStatusNotifierHostRegistered'];
  const question = {
    interface: 'org.freedesktop.DBus.Properties',
    member: 'Get',
    signature: 'ss',
    body: property,
  };
  return bus.invoke({ destination: watcher, path, ...question }).then(
    (isThere) => isThere === true,
    () => false,
  );
}

function isScreenLocked(bus: MessageBus): Promise<boolean> {
  const screen = { destination: 'org.gnome.ScreenSaver', path: '/org/gnome/ScreenSaver' };
  return bus.invoke({ ...screen, interface: 'org.gnome.ScreenSaver', member: 'GetActive' }).then(
    (isLocked) => isLocked === true,
    () => false,
  );
}
