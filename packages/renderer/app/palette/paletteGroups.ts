import { catalogGroups } from '../../window/index.ts';

/** The headings under which the palette lists its rows, in their order. */
export const paletteGroupOrder = [
  'Recent',
  ...catalogGroups,
  'Recent objects',
  'Accounts',
  'Buckets',
  'Documentation',
] as const;
export type PaletteGroup = (typeof paletteGroupOrder)[number];

/** What shows before anything is typed. */
export const paletteDefaultGroups: ReadonlySet<PaletteGroup> = new Set([
  'Recent',
  'Workspaces',
  'Recent objects',
  'Buckets',
]);
