import type { SavedAccount } from '../../connections/index.ts';
import type { CatalogEntry, RecentObject, Searchable } from '../../window/index.ts';
import type { PaletteGroup } from './paletteGroups.ts';

/** A row of the palette. */
export interface PaletteItem {
  /** Differs from that of every other row. */
  id: string;
  group: PaletteGroup;
  title: string;
  /** Where it is, in small under the title. */
  breadcrumb?: string | undefined;
  /** What it acts on, or its keys, at the row's end. */
  hint?: string | undefined;
  kind: 'command' | 'entity' | 'docs';
  /** Its area is hidden in the window. */
  isHidden?: boolean;
  /** What is searched. */
  search: Searchable;
  /** What Enter or a click does. */
  opens: PaletteTarget;
  /** What Shift+Enter or a Shift-click opens. */
  docs?: CatalogEntry['docs'];
}

type PaletteTarget =
  | { kind: 'command'; entry: CatalogEntry }
  | { kind: 'object'; object: RecentObject }
  | { kind: 'account'; account: SavedAccount }
  | { kind: 'bucket'; bucket: string }
  | { kind: 'docs'; pageId: string };
