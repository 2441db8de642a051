/*
 * Joins the entries of all groups into one flat list and writes on each the group it belongs to.
 * The lists come from one module per group and know nothing of their group; the table here ties
 * them to it. The order of catalogGroups, then the order within each list, becomes the order of
 * the catalogue, and findFeature depends on it for its first match.
 */
import { type CatalogEntry, type CatalogGroup, catalogGroups } from './catalogEntry.ts';
import { accessControlEntries } from './entries/accessControl.ts';
import { accountEntries } from './entries/account.ts';
import { advancedFeatureEntries } from './entries/advancedFeatures.ts';
import { analyticsEntries } from './entries/analytics.ts';
import { browseEntries } from './entries/browse.ts';
import { bucketEntries } from './entries/bucket.ts';
import { bucketSettingsEntries } from './entries/bucketSettings.ts';
import { buildEntries } from './entries/build.ts';
import { cloudFrontEntries } from './entries/cloudFront.ts';
import { developerToolEntries } from './entries/developerTools.ts';
import type { GroupEntry } from './entries/entriesAt.ts';
import { helpEntries } from './entries/help.ts';
import { objectEntries } from './entries/object.ts';
import { operateEntries } from './entries/operate.ts';
import { preferenceEntries } from './entries/preferences.ts';
import { securityEntries } from './entries/security.ts';
import { selectionEntries } from './entries/selection.ts';
import { transferEntries } from './entries/transfer.ts';
import { workspaceEntries } from './entries/workspaces.ts';

/**
 * The Record type makes the compiler demand a list for every group and refuse a key that is not
 * one. The order of the keys here has no effect, as the catalogue walks catalogGroups. A key is
 * also the value that ends up on the entry: 'workspace-home' becomes a copy with group
 * 'Workspaces'.
 */
const entriesOfGroup: Record<CatalogGroup, readonly GroupEntry[]> = {
  Workspaces: workspaceEntries,
  Browse: browseEntries,
  Object: objectEntries,
  Selection: selectionEntries,
  Bucket: bucketEntries,
  'Bucket settings': bucketSettingsEntries,
  'Access control': accessControlEntries,
  'Advanced bucket features': advancedFeatureEntries,
  'Developer tools': developerToolEntries,
  'Transfer & sync': transferEntries,
  'Security & audit': securityEntries,
  Analytics: analyticsEntries,
  Operate: operateEntries,
  Build: buildEntries,
  CloudFront: cloudFrontEntries,
  Account: accountEntries,
  Preferences: preferenceEntries,
  Help: helpEntries,
};

/** Every feature of the window, group by group. */
export const featureCatalog: readonly CatalogEntry[] = catalogGroups.flatMap((group) =>
  entriesOfGroup[group].map((entry) => ({ ...entry, group })),
);
