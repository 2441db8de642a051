import type { AgentApproval } from '@corvane/bridge/agents/requests.ts';
import { lazy, Suspense, useEffect, useState } from 'react';

const ApprovalDialog = lazy(async () => ({ default: (await import('./ApprovalDialog.tsx')).ApprovalDialog }));

/** Asks the user about each change that an assistant wants to make, one after the other. Mounted once in the window. */
export function AgentApprovalHost() {
  const [waiting, setWaiting] = useState<readonly AgentApproval[]>([]);
  useEffect(() => {
    const add = (approvals: readonly AgentApproval[]) =>
      setWaiting((known) => [
        ...known,
        ...approvals.filter(({ id }) => known.every((each) => each.id !== id)),
      ]);
    const ends = [
      api.onMcpApprovalRequested((approval) => add([approval])),
      api.onMcpApprovalSettled(({ id }) => setWaiting((known) => known.filter((each) => each.id !== id))),
    ];
    // The window may have been loaded anew while some waited.
    api.mcpListPendingApprovals().then(
      ({ approvals }) => add(approvals),
      () => {},
    );
    return () => {
      for (const end of ends) end();
    };
  }, []);
  const [approval] = waiting;
  if (!approval) return null;
  return (
    <Suspense>
      <ApprovalDialog key={approval.id} approval={approval} waiting={waiting.length - 1} />
    </Suspense>
  );
}
