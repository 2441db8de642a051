/*
 * Picks the icon component for a palette row. A row that opens a command takes the icon of its
 * catalog group, except for two Inspector entries that are decided by id first. A row of another
 * kind is looked up by the kind of its target.
 */
import {
  ArrowLeftRight,
  Blocks,
  BookOpen,
  ChartColumn,
  CircleHelp,
  CircleUser,
  Cloud,
  File,
  FileSearch,
  FolderOpen,
  Gauge,
  LayoutGrid,
  ListChecks,
  LockKeyhole,
  PanelRightClose,
  PanelRightOpen,
  Repeat,
  Settings,
  ShieldCheck,
  SlidersHorizontal,
  SquareTerminal,
  Workflow,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { BucketIcon } from '../../ui/index.ts';
import type { CatalogGroup } from '../../window/index.ts';
import type { PaletteItem } from './paletteItem.ts';

type Icon = ComponentType<{ className?: string; 'aria-hidden'?: boolean }>;

/**
 * The Record type demands a key for each catalog group, so a group without an icon here fails the
 * type check.
 */
const paletteGroupIcons: Record<CatalogGroup, Icon> = {
  Workspaces: LayoutGrid,
  Browse: FolderOpen,
  Object: FileSearch,
  Selection: ListChecks,
  Bucket: BucketIcon,
  'Bucket settings': SlidersHorizontal,
  'Access control': LockKeyhole,
  'Advanced bucket features': Blocks,
  'Developer tools': SquareTerminal,
  'Transfer & sync': ArrowLeftRight,
  'Security & audit': ShieldCheck,
  Analytics: ChartColumn,
  Operate: Gauge,
  Build: Workflow,
  CloudFront: Cloud,
  Account: CircleUser,
  Preferences: Settings,
  Help: CircleHelp,
};

const otherIcons = { object: File, account: CircleUser, bucket: BucketIcon, docs: BookOpen };

/** The icon of a row: its feature's group, or the kind of thing that it is. */
export function paletteIcon({ title, opens }: PaletteItem): Icon {
  // `otherIcons` has no key for commands. This return also narrows `opens`, so that `entry` can be
  // read below.
  if (opens.kind !== 'command') return otherIcons[opens.kind];
  const { entry } = opens;
  if (entry.id === 'inspector-cycle-permissions') return Repeat;
  if (entry.id !== 'inspector-toggle') return paletteGroupIcons[entry.group];
  // The row carries no state of the pane, so its title tells it: a title that differs from the
  // catalog's stands for the row that closes.
  return title === entry.title ? PanelRightOpen : PanelRightClose;
}
