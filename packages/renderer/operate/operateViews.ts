import type { CatalogTarget } from '../window/index.ts';

/** The views of Operate, each with the panels that it has, by their names in the catalogue. */
export const operateViews = {
  overview: {
    title: 'Overview',
    panels: [
      'automation-center',
      'global-search',
      'team-access-hub',
      'access-grants',
      'storage-topology',
      'directory-browser',
    ],
  },
  guardrails: {
    title: 'Guardrails',
    panels: [
      'security-control-center',
      'read-only',
      'dry-run',
      'undo-window',
      'audit-log',
      'scheduled-scans',
    ],
  },
  speed: { title: 'Speed', panels: ['latency-budget', 'deep-links', 'transfer-engine'] },
  recipes: { title: 'Recipes', panels: [] },
} as const satisfies Record<string, { title: string; panels: readonly string[] }>;

export type OperateView = keyof typeof operateViews;

export const isOperateView = (view: string | undefined): view is OperateView =>
  view !== undefined && Object.hasOwn(operateViews, view);

/** Whether Operate has what the target leads to. */
export function hasOperatePanel({
  operateView,
  section,
  panel,
}: Extract<CatalogTarget, { kind: 'workspace' }>): boolean {
  const view = operateView ?? section;
  if (view === undefined) return true;
  if (!isOperateView(view)) return false;
  const panels: readonly string[] = operateViews[view].panels;
  return panel === undefined || panels.includes(panel);
}
