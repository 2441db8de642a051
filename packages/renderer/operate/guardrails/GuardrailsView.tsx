/*
 * Puts the guardrail panels in their order on the page and passes each what it needs of the
 * workspace props. The panels share no state here: some get the name of the selected bucket,
 * others only whether there is one, and two get nothing.
 */
import type { WorkspaceProps } from '../../window/index.ts';
import { AuditLog } from './AuditLog.tsx';
import { DryRuns } from './DryRuns.tsx';
import { ReadOnlyAccounts } from './ReadOnlyAccounts.tsx';
import { RecentChanges } from './RecentChanges.tsx';
import { ScheduledScans } from './ScheduledScans.tsx';
import { SecurityOverview } from './SecurityOverview.tsx';

/** What keeps a wrong click from doing harm, and tells what was done. */
export function GuardrailsView({ selectedBucket, onOpenTool }: WorkspaceProps) {
  return (
    <>
      <SecurityOverview bucketName={selectedBucket} />
      <ReadOnlyAccounts />
      <DryRuns hasBucket={selectedBucket !== undefined} onOpenTool={onOpenTool} />
      <RecentChanges hasBucket={selectedBucket !== undefined} onOpenTool={onOpenTool} />
      <AuditLog />
      <ScheduledScans bucketName={selectedBucket} onOpenTool={onOpenTool} />
    </>
  );
}
