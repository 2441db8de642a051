/*
 * Stacks the panels of the Overview view in a fixed order and holds no state. Just two of them
 * depend on the workspace: the automation panel gets the way to navigate, and the handoff gets the
 * selected bucket and current path. The others are mounted without props.
 */
import { AgentAccess, AgentApprovals, AgentConnection, AgentToken } from '../../agents/index.ts';
import type { WorkspaceProps } from '../../window/index.ts';
import { AccessGrantsPanel } from '../access-grants/AccessGrantsPanel.tsx';
import { StorageTopology } from '../topology/StorageTopology.tsx';
import { AccountHandoff } from './AccountHandoff.tsx';
import { AutomationCenter } from './AutomationCenter.tsx';
import { SearchEverywhere } from './SearchEverywhere.tsx';

/** What runs by itself, where things are, and how others get there. */
export function OverviewView({ selectedBucket, currentPath, onNavigate }: WorkspaceProps) {
  return (
    <>
      <AutomationCenter onNavigate={onNavigate} />
      <SearchEverywhere />
      <AccountHandoff bucketName={selectedBucket} prefix={currentPath} />
      <AccessGrantsPanel />
      <StorageTopology />
      <AgentAccess />
      <AgentConnection />
      <AgentApprovals />
      <AgentToken />
    </>
  );
}
