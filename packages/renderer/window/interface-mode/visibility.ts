import { workspaceAreas } from '../catalog/areas.ts';
import type { Area } from '../catalog/catalogEntry.ts';
import type { InterfaceModeRecord } from '../catalog/interfaceModeRecord.ts';
import type { WorkspaceMode } from '../workspaces.ts';
import { useCaseOptions } from './useCaseOptions.ts';

/** How much the window shows. */
export type InterfaceMode = Pick<InterfaceModeRecord, 'mode' | 'useCases' | 'alwaysShow'>;

export function isAreaVisible({ mode, useCases, alwaysShow }: InterfaceMode, area: Area): boolean {
  return area === 'core' || mode === 'everything' || [...useCases, ...alwaysShow].includes(area);
}

/** Whether the workspace, or this section of it, has anything that the user works with. */
export function isWorkspaceVisible(
  state: InterfaceMode,
  workspace: WorkspaceMode,
  section?: string,
): boolean {
  return workspaceAreas(workspace, section).some((area) => isAreaVisible(state, area));
}

/** The area's name, as in "Files & sharing". */
export function areaLabel(area: Area): string {
  return useCaseOptions.find(({ id }) => id === area)?.title ?? 'Essentials';
}

/** What the window shows, in a few words. */
export function interfaceModeLabel(state: InterfaceMode): string {
  if (state.mode === 'everything') return 'Everything';
  const chosen = useCaseOptions.filter(({ id }) => isAreaVisible(state, id));
  return chosen.map(({ title }) => title).join(', ') || 'File browser only';
}
