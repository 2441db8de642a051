import type { WorkspaceMode, WorkspaceRequest } from '../workspaces.ts';

/** The use cases by which features are shown or hidden; `core` is always there. */
export const useCaseIds = ['files', 'websites', 'data', 'ai', 'automation', 'security'] as const;
export type UseCaseId = (typeof useCaseIds)[number];
export type Area = 'core' | UseCaseId;

/** The features' groups, in the order in which they are listed. */
export const catalogGroups = [
  'Workspaces',
  'Browse',
  'Object',
  'Selection',
  'Bucket',
  'Bucket settings',
  'Access control',
  'Advanced bucket features',
  'Developer tools',
  'Transfer & sync',
  'Security & audit',
  'Analytics',
  'Operate',
  'Build',
  'CloudFront',
  'Account',
  'Preferences',
  'Help',
] as const;
export type CatalogGroup = (typeof catalogGroups)[number];

/** Where a feature is, or what it does. */
export type CatalogTarget =
  | ({ kind: 'workspace'; mode: WorkspaceMode; section?: string } & WorkspaceRequest)
  | { kind: 'bucket'; tool: string; tab?: string }
  | { kind: 'sidebar'; action: string; tab?: string }
  | { kind: 'topbar'; action: string }
  | {
      kind: 'inspector';
      action: 'toggle' | 'show' | 'cycle-permissions' | 'permissions-tab' | 'copy-uri' | 'copy-arn';
      tab?: string;
    }
  | { kind: 'cloudfront'; action: string }
  | { kind: 'docs'; pageId?: string; section?: string }
  | { kind: 'legal'; docId: string }
  | { kind: 'shell'; action: string; value?: string };

export type CatalogRisk = 'safe' | 'reversible' | 'billable' | 'destructive' | 'production';

/** One feature, as the command palette, the search and the documentation list it. */
export interface CatalogEntry {
  id: string;
  title: string;
  /** The places that lead to it. */
  path: readonly string[];
  group: CatalogGroup;
  /** What it works on; all but `global` need a selected bucket. */
  scope: 'global' | 'bucket' | 'object' | 'selection';
  target: CatalogTarget;
  docs: { pageId: string; section?: string };
  keywords?: string;
  risk?: CatalogRisk;
  /** Said after it has run. */
  afterHint?: string;
  /** Also found by the search across buckets. */
  searchBar?: true;
  shortcut?: string;
}
