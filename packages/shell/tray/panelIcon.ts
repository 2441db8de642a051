/*
 * Puts an icon with tooltip and menu on the session bus for a Linux panel to show. The constructor
 * starts connecting and returns at once; after that the item and its menu are exported, a name is
 * requested and the panel is watched. The current view is shared state: update replaces it, and
 * tooltip and clicks look it up when they are needed. Closing the connection takes the icon away.
 */
import type { InterfaceDescriptor, MessageBus } from 'dbus-native';
import { connectToSessionBus } from '../system/sessionBus.ts';
import { layMenuOnBus } from './busMenu.ts';
import { readIcon } from './readIcon.ts';
import type { TrayLink, TrayOptions, TrayView } from './trayView.ts';
import { watchPanel } from './watchPanel.ts';

const itemPath = '/StatusNotifierItem';
const menuPath = '/MenuBar';
const noPictures: unknown[] = [];

const readable = (type: string) => ({ type, access: 'read' as const });

const descriptor: InterfaceDescriptor = {
  name: 'org.kde.StatusNotifierItem',
  methods: {
    Activate: ['ii', '', ['x', 'y'], []],
    SecondaryActivate: ['ii', '', ['x', 'y'], []],
    ContextMenu: ['ii', '', ['x', 'y'], []],
    Scroll: ['is', '', ['delta', 'orientation'], []],
  },
  signals: { NewToolTip: [''] },
  properties: {
    Category: readable('s'),
    Id: readable('s'),
    Title: readable('s'),
    Status: readable('s'),
    WindowId: readable('i'),
    IconName: readable('s'),
    IconPixmap: readable('a(iiay)'),
    OverlayIconName: readable('s'),
    OverlayIconPixmap: readable('a(iiay)'),
    AttentionIconName: readable('s'),
    AttentionIconPixmap: readable('a(iiay)'),
    AttentionMovieName: readable('s'),
    ToolTip: readable('(sa(iiay)ss)'),
    ItemIsMenu: readable('b'),
    Menu: readable('o'),
  },
};

/**
 * Counts the icons of this process, so that two of them never request the same name: the second in
 * process 4711 ends in -4711-2.
 */
let count = 0;

/** An icon in the panel of a Linux desktop. */
export class PanelIcon implements TrayLink {
  readonly #options: TrayOptions;
  #view: TrayView;
  #bus: MessageBus | undefined;
  /**
   * Undefined until the menu is exported. An update before that only stores the view, which #open
   * then reads.
   */
  #setMenu: ((menu: TrayView['menu']) => void) | undefined;
  #isClosed = false;

  constructor(options: TrayOptions, view: TrayView, onShown: (isShown: boolean) => void) {
    this.#options = options;
    this.#view = view;
    // A constructor cannot wait, so a failure ends in a warning here. After close neither reports
    // nor warnings come through.
    this.#open((isShown) => {
      if (!this.#isClosed) onShown(isShown);
    }).catch((error) => {
      if (!this.#isClosed) console.warn('[tray] The desktop shows no icon', error);
    });
  }

  update(view: TrayView): void {
    this.#view = view;
    this.#setMenu?.(view.menu);
    // The signal carries no text; the panel reads ToolTip again.
    this.#bus?.sendSignal(itemPath, descriptor.name, 'NewToolTip');
  }

  /** With its connection the icon disappears from every panel. */
  close(): void {
    // Set first, so that the end of the connection is not reported as a lost icon.
    this.#isClosed = true;
    void this.#bus?.close();
  }

  async #open(onShown: (isShown: boolean) => void): Promise<void> {
    const bus = await connectToSessionBus();
    this.#bus = bus;
    // Closing while the connection was still being made found no bus to close, so it is done now.
    if (this.#isClosed) return this.close();
    bus.connection.on('close', () => onShown(false));
    // Item and menu are exported before the name is requested, so that both can answer once the
    // name is known.
    bus.exportInterface(this.#describe(), itemPath, descriptor);
    this.#setMenu = layMenuOnBus(bus, menuPath, this.#view.menu);
    const name = `org.kde.StatusNotifierItem-${process.pid}-${++count}`;
    await bus.requestName(name, 0);
    await watchPanel(bus, name, onShown);
  }

  /** What the panel reads, as it stands at that moment. */
  #describe(): object {
    // The icon file is read once, at export. If that fails, #open rejects.
    const { name, icon } = this.#options;
    // An arrow function, because `this` in the getter below is the exported object.
    const tooltip = () => this.#view.tooltip;
    const activate = () => {
      this.#view.onClick();
      return null;
    };
    return {
      Category: 'ApplicationStatus',
      Id: name.toLowerCase(),
      Title: name,
      Status: 'Active',
      WindowId: 0,
      IconName: '',
      IconPixmap: readIcon(icon).map(({ size, pixels }) => [size, size, pixels]),
      OverlayIconName: '',
      OverlayIconPixmap: noPictures,
      AttentionIconName: '',
      AttentionIconPixmap: noPictures,
      AttentionMovieName: '',
      // A getter, so that each reading gives the tooltip of the latest view.
      get ToolTip() {
        return ['', noPictures, tooltip(), ''];
      },
      ItemIsMenu: false,
      Menu: menuPath,
      Activate: activate,
      SecondaryActivate: () => null,
      ContextMenu: () => null,
      Scroll: () => null,
    };
  }
}
