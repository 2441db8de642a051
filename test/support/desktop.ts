import dbus, { type InterfaceDescriptor, type MessageBus } from 'dbus-native';
import { startSessionBus, stop } from './sessionBus.ts';

const watcher = 'org.kde.StatusNotifierWatcher';
const item = { path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' };
const dbusMenu = 'com.canonical.dbusmenu';

/** An icon as the panel shows it. */
export interface ShownIcon {
  tooltip: string;
  /** Its lines from top to bottom: "---" is a separator, and what cannot be chosen stands in brackets. */
  menu: string[];
  /** By their widths, each with four bytes for a pixel, alpha first. */
  pictures: Map<number, Buffer>;
}

/** A message that a program has shown beside its windows. */
export interface ShownNotice {
  title: string;
  body: string;
  isSilent: boolean;
  click(): void;
}

/** A Linux desktop without a screen: its bus, and what programs show in its panel and beside it. */
export interface TestDesktop extends AsyncDisposable {
  /** The environment for programs that shall run on it. */
  readonly env: { DBUS_SESSION_BUS_ADDRESS: string };
  readonly notices: readonly ShownNotice[];
  isLocked: boolean;
  /** The icon in the panel, if there is one. */
  icon(): Promise<ShownIcon | undefined>;
  clickIcon(): Promise<void>;
  /** Chooses a line of the icon's menu by its label. */
  choose(label: string): Promise<void>;
  startPanel(): Promise<void>;
  endPanel(): Promise<void>;
}

const watcherInterface: InterfaceDescriptor = {
  name: watcher,
  methods: { RegisterStatusNotifierItem: ['s', '', ['service'], []] },
  signals: { StatusNotifierHostRegistered: [''] },
  properties: { IsStatusNotifierHostRegistered: { type: 'b', access: 'read' } },
};

const noticesInterface: InterfaceDescriptor = {
  name: 'org.freedesktop.Notifications',
  methods: {
    Notify: [
      'susssasa{sv}i',
      'u',
      ['program', 'replaced', 'icon', 'title', 'body', 'actions', 'hints', 'timeout'],
      ['id'],
    ],
  },
  signals: { ActionInvoked: ['us', 'id', 'action'] },
};

const screenInterface: InterfaceDescriptor = {
  name: 'org.gnome.ScreenSaver',
  methods: { GetActive: ['', 'b', [], ['isActive']] },
};

/** A line of a menu as it comes over the bus. */
type MenuLine = [
  id: number,
  properties: { label?: string; enabled?: boolean; type?: string },
  children: MenuLine[],
];

export async function startDesktop({ hasPanel = true } = {}): Promise<TestDesktop> {
  const { bus: daemon, address } = await startSessionBus();
  const bus = dbus.sessionBus({ busAddress: address, plainValues: true, timeout: 5_000 });
  // A call may still be answered while the desktop ends.
  bus.connection.on('error', () => {});
  const notices: ShownNotice[] = [];
  let registered: string | undefined;

  const ask = <Reply>(
    member: string,
    signature: string,
    body: unknown[],
    target: { path: string; interface: string },
  ) => bus.invoke<Reply>({ destination: registered!, ...target, member, signature, body });
  const readMenu = async (): Promise<MenuLine[]> => {
    const target = { path: '/MenuBar', interface: dbusMenu };
    const [, [, , lines]] = await ask<[number, MenuLine]>('GetLayout', 'iias', [0, -1, []], target);
    return lines;
  };

  bus.exportInterface(
    {
      IsStatusNotifierHostRegistered: true,
      RegisterStatusNotifierItem(service: string) {
        registered = service;
        return null;
      },
    },
    '/StatusNotifierWatcher',
    watcherInterface,
  );
  bus.exportInterface(
    {
      Notify(
        ...[, , , title, body, , hints]: [string, number, string, string, string, string[], object, number]
      ) {
        const id = notices.length + 1;
        const click = () =>
          bus.sendSignal('/org/freedesktop/Notifications', noticesInterface.name, 'ActionInvoked', 'us', [
            id,
            'default',
          ]);
        notices.push({ title, body, isSilent: 'suppress-sound' in hints, click });
        return id;
      },
    },
    '/org/freedesktop/Notifications',
    noticesInterface,
  );
  await bus.requestName(noticesInterface.name, 0);

  const desktop: TestDesktop = {
    env: { DBUS_SESSION_BUS_ADDRESS: address },
    notices,
    isLocked: false,
    async icon() {
      if (!registered || !(await isOnBus(bus, registered))) return undefined;
      const properties = { path: item.path, interface: 'org.freedesktop.DBus.Properties' };
      const read = await ask<{ ToolTip: string[]; IconPixmap: [number, number, Buffer][] }>(
        'GetAll',
        's',
        [item.interface],
        properties,
      );
      return {
        tooltip: read.ToolTip[2]!,
        menu: (await readMenu()).map(([, { label = '---', enabled = true }]) =>
          enabled ? label : `(${label})`,
        ),
        pictures: new Map(read.IconPixmap.map(([width, , pixels]) => [width, pixels])),
      };
    },
    clickIcon: async () => void (await ask('Activate', 'ii', [0, 0], item)),
    async choose(label) {
      const line = (await readMenu()).find(([, properties]) => properties.label === label);
      if (!line) throw new Error(`The menu has no line "${label}".`);
      const event = [line[0], 'clicked', ['i', 0], 0];
      await ask('Event', 'isvu', event, { path: '/MenuBar', interface: dbusMenu });
    },
    startPanel: async () => void (await bus.requestName(watcher, 0)),
    async endPanel() {
      registered = undefined;
      await bus.releaseName(watcher);
    },
    async [Symbol.asyncDispose]() {
      await bus.close();
      await stop(daemon);
    },
  };
  bus.exportInterface({ GetActive: () => desktop.isLocked }, '/org/gnome/ScreenSaver', screenInterface);
  await bus.requestName(screenInterface.name, 0);
  if (hasPanel) await desktop.startPanel();
  return desktop;
}

const isOnBus = async (bus: MessageBus, name: string) => (await bus.listNames()).includes(name);
