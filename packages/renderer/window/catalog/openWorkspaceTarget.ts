import type { NavigateWorkspace } from '../workspaces.ts';
import type { CatalogTarget } from './catalogEntry.ts';

/** Goes to the workspace that a feature names, and to its place there. Answers what the navigation does. */
export function openWorkspaceTarget(
  { mode, section, operateView, panel, recipe }: Extract<CatalogTarget, { kind: 'workspace' }>,
  navigate: NavigateWorkspace,
): Promise<boolean> {
  return navigate(mode, section, { operateView, panel, recipe });
}
