import {
  type Area,
  type CatalogRisk,
  type InterfaceMode,
  isAreaVisible,
  workspaceAreas,
} from '../../window/index.ts';
import { type Capability, capabilityCatalog, type HomeWorkspaceId } from './capabilityCatalog.ts';

/** What an action can do to the user's data or bill. */
export const capabilityRiskLabels: Record<CatalogRisk, string> = {
  safe: 'Read-only',
  reversible: 'Reversible',
  billable: 'May create AWS cost',
  destructive: 'Destructive',
  production: 'Production impact',
};

/** The capabilities that serve another use case than their workspace does. */
const areasOfCapability: Record<string, Area> = {
  'glacier-restore': 'core',
  sharing: 'files',
  'folder-sync': 'files',
  'deep-links': 'files',
  cloudfront: 'websites',
};

/** The use cases that the capability serves. */
export function capabilityAreas({ id, workspace, section }: Capability): readonly Area[] {
  const area = areasOfCapability[id];
  return area ? [area] : workspaceAreas(workspace, section);
}

/** The workspace that the capability opens in. */
export function capabilityDestination({ target, workspace }: Capability) {
  return target ?? workspace;
}

export function capabilitiesOfWorkspace(workspace: HomeWorkspaceId): readonly Capability[] {
  return capabilityCatalog.filter((capability) => capability.workspace === workspace);
}

/** Whether every word of the query stands in what is said about the capability; no words match all. */
export function matchesQuery({ title, description, keywords }: Capability, query: string): boolean {
  const text = `${title} ${description} ${keywords}`.toLowerCase();
  const words = query.toLowerCase().split(/\s+/);
  return words.every((word) => text.includes(word));
}

/** Whether the window shows the capability now; all can be searched for. */
export function isCapabilityVisible(state: InterfaceMode, capability: Capability): boolean {
  return capabilityAreas(capability).some((area) => isAreaVisible(state, area));
}
