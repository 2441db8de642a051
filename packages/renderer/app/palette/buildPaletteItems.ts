/*
 * Turns the catalogue, the user's objects, accounts and buckets, and the documentation into one
 * flat list of rows. Each row carries what is shown, what is searched and what it opens, so that
 * ranking and running need not know the source. Nothing is read from a store here: the state comes
 * in as an argument, and the titles and hints of commands are worked out from it.
 */
import { placeOfAccount, type SavedAccount } from '../../connections/index.ts';
import type { DocsPageRecord } from '../../docs/index.ts';
import {
  type CatalogEntry,
  featureCatalog,
  type InterfaceMode,
  isCatalogEntryAvailable,
  isCatalogEntryVisible,
  type RecentObject,
  shortcutLabel,
  type WorkspaceMode,
} from '../../window/index.ts';
import type { PaletteItem } from './paletteItem.ts';

/** What the rows are made of. */
export interface PaletteSources {
  /** The ids of the commands run last, the newest first. */
  recentCommands: readonly string[];
  currentWorkspace: WorkspaceMode;
  selectedBucket: string | undefined;
  /**
   * Decides the title of the Inspector's toggle and the hints of commands that work on an object
   * or a permissions tab.
   */
  inspector: { open: boolean; selectedObjectKey: string | undefined; permissionsTab: string };
  interfaceMode: InterfaceMode;
  recentObjects: readonly RecentObject[];
  accounts: readonly SavedAccount[];
  /**
   * While it is null no account is marked as active, and each shows its place instead.
   */
  activeAccountId: string | null;
  buckets: readonly string[];
  /** None until they are loaded. */
  docsPages: readonly DocsPageRecord[];
  /** Whether the keys are those of a Mac. */
  isApple: boolean;
}

/**
 * Built once, since recent commands are looked up by id each time the list is built.
 */
const entryOfId = new Map(featureCatalog.map((entry) => [entry.id, entry]));

/** Lists everything that the palette can reach now. */
export function buildPaletteItems(sources: PaletteSources): PaletteItem[] {
  const { selectedBucket, activeAccountId } = sources;
  // An id that the catalogue does not know is dropped, so a remembered command that is gone leaves
  // no empty row.
  const recent = sources.recentCommands.map((id) => entryOfId.get(id)).filter((entry) => entry !== undefined);
  // Being available is not the same as being visible: a command hidden by the interface mode is
  // still listed, only marked.
  const isAvailable = ({ id }: CatalogEntry) => isCatalogEntryAvailable(id);

  // A recent command appears twice, here and in its own group. The prefix keeps the two ids apart,
  // since the list uses them as keys, while `opens` still holds the catalogue's entry with the
  // real id. The other sources have prefixes of their own, so a bucket and a page of the same name
  // do not clash.
  return [
    ...recent.filter(isAvailable).map((entry): PaletteItem => {
      const item = commandItem(entry, sources);
      return { ...item, id: `recent-${entry.id}`, group: 'Recent' };
    }),
    ...featureCatalog.filter(isAvailable).map((entry) => commandItem(entry, sources)),
    ...sources.recentObjects.map(
      (object): PaletteItem => ({
        id: `rec-${object.bucket}-${object.key}`,
        group: 'Recent objects',
        title: object.key,
        hint: object.bucket === selectedBucket ? `${object.bucket} (current)` : object.bucket,
        kind: 'entity',
        search: { title: object.key, keywords: object.bucket },
        opens: { kind: 'object', object },
      }),
    ),
    ...sources.accounts.map(
      (account): PaletteItem => ({
        id: `acct-${account.id}`,
        group: 'Accounts',
        title: `Switch to ${account.label}`,
        hint: account.id === activeAccountId ? 'active' : placeOfAccount(account),
        kind: 'entity',
        search: {
          title: account.label,
          keywords: `account profile switch to ${account.authMethod} ${placeOfAccount(account)} ${account.profileName ?? ''}`,
        },
        opens: { kind: 'account', account },
        docs: { pageId: 'multi-account', section: 'Switching Profiles' },
      }),
    ),
    ...sources.buckets.map(
      (bucket): PaletteItem => ({
        id: `buk-${bucket}`,
        group: 'Buckets',
        title: bucket,
        hint: bucket === selectedBucket ? 'current' : undefined,
        kind: 'entity',
        search: { title: bucket },
        opens: { kind: 'bucket', bucket },
      }),
    ),
    ...sources.docsPages.map(
      ({ id, title, part, sections }): PaletteItem => ({
        id: `doc-${id}`,
        group: 'Documentation',
        title,
        breadcrumb: `Docs › ${part}`,
        kind: 'docs',
        search: { title, path: ['docs', part], keywords: sections.map(({ heading }) => heading).join(' ') },
        opens: { kind: 'docs', pageId: id },
      }),
    ),
  ];
}

function commandItem(entry: CatalogEntry, sources: PaletteSources): PaletteItem {
  const { id, path, group, keywords = '', docs } = entry;
  const isHidden = !isCatalogEntryVisible(sources.interfaceMode, entry);
  const title = titleOf(entry, sources);
  // A hidden command with the path "Settings", "Theme" gets the breadcrumb "Settings › Theme ·
  // Hidden in Essentials". The catalogue's title is among the keywords, so the command is still
  // found by it when another title is shown.
  return {
    id,
    group,
    title,
    breadcrumb: [path.join(' › '), ...(isHidden ? ['Hidden in Essentials'] : [])].join(' · '),
    hint: hintOf(entry, sources),
    kind: 'command',
    isHidden,
    search: { title, path, keywords: `${keywords} ${entry.title} ${group}` },
    opens: { kind: 'command', entry },
    docs,
  };
}

function titleOf({ id, title }: CatalogEntry, { inspector, currentWorkspace }: PaletteSources): string {
  // The toggle closes only a pane that is on screen, so an Inspector that is open counts just in
  // Browse.
  const closes = id === 'inspector-toggle' && inspector.open && currentWorkspace === 'browse';
  return closes ? 'Close Inspector pane' : title;
}

function hintOf(entry: CatalogEntry, { selectedBucket, inspector, isApple }: PaletteSources) {
  const { scope, target, shortcut } = entry;
  // Comes before the checks of scope, because these commands are marked by the tab that is
  // showing. The same tab in a closed Inspector is not "active" and shows the bucket.
  if (target.kind === 'inspector' && target.action === 'permissions-tab') {
    if (inspector.open && target.tab === inspector.permissionsTab) return 'active';
    return selectedBucket ?? 'no bucket';
  }
  // A global command needs no bucket; without a shortcut it has no hint.
  if (scope === 'global') return shortcut && shortcutLabel(shortcut, isApple);
  // Asked before the object, since without a bucket an object's key would mislead.
  if (selectedBucket === undefined) return 'select a bucket first';
  if (scope === 'object') return inspector.selectedObjectKey ?? 'no object selected';
  // What is left works on the checked rows or on the bucket itself.
  return scope === 'selection' ? 'checked rows' : selectedBucket;
}
