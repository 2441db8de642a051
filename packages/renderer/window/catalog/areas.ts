/*
 * Works out which use cases a catalog entry serves, so that features can be shown or hidden by
 * them. The kind of the target picks the rule: workspaces go by mode and section, while tools and
 * actions are looked up in the table for their kind. An id that no table lists falls back to
 * `core`, so a new feature stays visible until it is entered here.
 */
import type { WorkspaceMode } from '../workspaces.ts';
import type { Area, CatalogEntry } from './catalogEntry.ts';

/**
 * Keyed by plain strings, so a section without an entry compiles; `workspaceAreas` then answers
 * `core`.
 */
const areaOfBuildSection: Record<string, Area> = {
  lakehouse: 'data',
  publish: 'websites',
  retrieval: 'ai',
  pipelines: 'automation',
  guardrails: 'security',
  speed: 'security',
};

/**
 * The ids must equal the `tool` of a bucket target exactly. An id listed here has no effect on
 * sidebar, top bar, inspector or shell actions, which have tables of their own.
 */
const toolsOfArea: Partial<Record<Area, readonly string[]>> = {
  files: [
    'deep-links',
    'drop-zones',
    'cross-profile-transfer',
    'cross-profile-sync',
    'migrate-bucket',
    'virtual-drive',
    'native-drive',
    'object-transfer',
    'selection-transfer',
  ],
  websites: ['copy-website-url'],
  data: ['athena', 'inventory', 'object-s3-select'],
  automation: [
    'lambda-triggers',
    'developer-tool',
    'iac-export',
    'code-generation',
    'object-code',
    'object-local-proxy',
  ],
  security: [
    'security-scanner',
    'aws-audit',
    'time-travel',
    'encrypted-vault',
    'private-search',
    'bucket-settings',
    'advanced-features',
    'batch',
    'selection-governance',
  ],
};

const sidebarActionsOfArea: Partial<Record<Area, readonly string[]>> = {
  automation: ['execute-code'],
  security: ['access-control', 'storage-class', 'multipart-uploads'],
};

const topBarActionsOfArea: Partial<Record<Area, readonly string[]>> = {
  data: ['storage-lens'],
  automation: ['aws-cli'],
};

const inspectorActionsOfArea: Partial<Record<Area, readonly string[]>> = {
  security: ['cycle-permissions', 'permissions-tab'],
};

const shellActionsOfArea: Partial<Record<Area, readonly string[]>> = {
  files: ['folder-sync', 'external-protocol', 'virtual-drive-setup', 'native-drives'],
  security: ['money-leaks', 'cost-explorer'],
};

/** The use cases that a workspace, or one section of Build, serves. */
export function workspaceAreas(mode: WorkspaceMode, section?: string): readonly Area[] {
  if (mode === 'operate') return ['security'];
  if (mode === 'cloudfront') return ['websites'];
  // The remaining modes count as `core` whatever section is passed; only Build looks at it.
  if (mode !== 'build') return ['core'];
  // `publish` gives `['websites']`, an unknown section gives `['core']`, and Build as a whole
  // gives the areas of its four tabs.
  return section ? [areaOfBuildSection[section] ?? 'core'] : ['data', 'websites', 'ai', 'automation'];
}

/** The use cases that a feature serves. */
export function catalogEntryAreas({ target }: Pick<CatalogEntry, 'target'>): readonly Area[] {
  switch (target.kind) {
    case 'workspace':
      return workspaceAreas(target.mode, target.section);
    case 'bucket':
      return [areaOf(target.tool, toolsOfArea)];
    case 'sidebar':
      return [areaOf(target.action, sidebarActionsOfArea)];
    case 'topbar':
      return [areaOf(target.action, topBarActionsOfArea)];
    case 'inspector':
      return [areaOf(target.action, inspectorActionsOfArea)];
    case 'cloudfront':
      return ['websites'];
    case 'shell':
      return [areaOf(target.action, shellActionsOfArea)];
    default:
      // Documentation and legal pages end here and so are not tied to a use case.
      return ['core'];
  }
}

/** The area whose list holds the id; what stands in none is always there. */
function areaOf(id: string, idsOfArea: Partial<Record<Area, readonly string[]>>): Area {
  // Keys come in the order they are written, so an id placed in two lists would count for the
  // first. `athena` is not under `files` or `websites` but is found under `data`; `upload-files`
  // is in no list and becomes `core`.
  const areas = Object.keys(idsOfArea) as Area[];
  return areas.find((area) => idsOfArea[area]?.includes(id)) ?? 'core';
}
