/*
 * Answers a desktop's questions about a menu from a flat list of lines and turns its click events
 * into calls of onClick. Groups are joined with separators, and the position in that list gives
 * each line its id, which layout, properties and events all share. A new menu replaces the list,
 * raises the revision and sends a signal, upon which the desktop can ask for the layout again.
 */
import type { InterfaceDescriptor, MessageBus } from 'dbus-native';
import type { TrayItem, TrayView } from './trayView.ts';

const name = 'com.canonical.dbusmenu';

/** A value with its type, as the bus takes it. */
type Typed = [type: string, value: unknown];

/**
 * A list of pairs rather than an object, which is the form of a{sv} on the bus.
 */
type Properties = [name: string, value: Typed][];

/** A line with its properties and those below it. */
type Node = [id: number, properties: Properties, children: Typed[]];

/**
 * The signatures must fit what the methods below return: a layout is u(ia{sv}av), a revision
 * followed by one node.
 */
const descriptor: InterfaceDescriptor = {
  name,
  methods: {
    GetLayout: ['iias', 'u(ia{sv}av)', ['parent', 'depth', 'properties'], ['revision', 'layout']],
    GetGroupProperties: ['aias', 'a(ia{sv})', ['ids', 'names'], ['properties']],
    GetProperty: ['is', 'v', ['id', 'name'], ['value']],
    Event: ['isvu', '', ['id', 'event', 'data', 'timestamp'], []],
    EventGroup: ['a(isvu)', 'ai', ['events'], ['unknownIds']],
    AboutToShow: ['i', 'b', ['id'], ['needsUpdate']],
    AboutToShowGroup: ['ai', 'aiai', ['ids'], ['updatesNeeded', 'unknownIds']],
  },
  signals: { LayoutUpdated: ['ui', 'revision', 'parent'] },
  properties: {
    Version: { type: 'u', access: 'read' },
    TextDirection: { type: 's', access: 'read' },
    Status: { type: 's', access: 'read' },
    IconThemePath: { type: 'as', access: 'read' },
  },
};

/** Lays a menu on the bus, for the desktop to draw. The returned function puts another one in its place. */
export function layMenuOnBus(
  bus: MessageBus,
  path: string,
  first: TrayView['menu'],
): (menu: TrayView['menu']) => void {
  // Line n has the id n + 1, as 0 is the menu itself. The groups [A] and [B] give A, separator, B
  // with the ids 1, 2 and 3.
  let lines = linesOf(first);
  let revision = 1;
  // An id beyond the present lines gets an empty list, not an error.
  const propertiesOf = (id: number): Properties =>
    id === 0 ? [['children-display', ['s', 'submenu']]] : describe(lines[id - 1]);
  const ids = () => [0, ...lines.keys().map((index) => index + 1)];
  // Only the root has children, so the recursion ends one level down.
  const nodeOf = (id: number): Node => [
    id,
    propertiesOf(id),
    id === 0 ? lines.map((_, index) => ['(ia{sv}av)', nodeOf(index + 1)]) : [],
  ];
  // An event can name a line that is gone since the last change, a separator or a line without
  // onClick; none of these does anything.
  const choose = (id: number, event: string) => {
    const line = lines[id - 1];
    if (event === 'clicked' && line && line !== 'separator') line.onClick?.();
  };
  const menu = {
    Version: 3,
    TextDirection: 'ltr',
    Status: 'normal',
    IconThemePath: [],
    // The depth and property names that the caller sends are ignored: it gets the whole branch.
    GetLayout: (parent: number) => [revision, nodeOf(parent)],
    // An empty list of ids asks for all lines, the root included.
    GetGroupProperties: (wanted: number[]) =>
      (wanted.length > 0 ? wanted : ids()).map((id) => [id, propertiesOf(id)]),
    // The answer needs a type even for an unknown property, hence the empty string.
    GetProperty: (id: number, property: string) => new Map(propertiesOf(id)).get(property) ?? ['s', ''],
    Event(id: number, event: string) {
      choose(id, event);
      return null;
    },
    EventGroup(events: [number, string][]) {
      for (const event of events) choose(...event);
      return [];
    },
    // Changes are announced by the signal, so nothing needs an update just before the menu opens.
    AboutToShow: () => false,
    AboutToShowGroup: () => [[], []],
  };
  bus.exportInterface(menu, path, descriptor);
  return (next) => {
    // The lines change before the signal goes out, so whoever asks upon it gets the new ones. The
    // first change sends revision 2, with 0 for the whole menu.
    lines = linesOf(next);
    bus.sendSignal(path, name, 'LayoutUpdated', 'ui', [++revision, 0]);
  };
}

type Line = TrayItem | 'separator';

const linesOf = (groups: TrayView['menu']): Line[] =>
  groups.flatMap((items, index): readonly Line[] => (index === 0 ? items : ['separator', ...items]));

function describe(line: Line | undefined): Properties {
  if (line === undefined) return [];
  if (line === 'separator') return [['type', ['s', 'separator']]];
  // An underscore would mark a key.
  const label = line.label.replaceAll('_', '__');
  return [
    ['label', ['s', label]],
    ['enabled', ['b', line.onClick !== undefined]],
  ];
}
