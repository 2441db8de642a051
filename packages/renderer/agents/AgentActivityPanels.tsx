/*
 * Renders two workbench panels: one for what assistants have asked for and done, the other for
 * replacing the access token. The first keeps one cached reading under a single key, which joins
 * the count of waiting changes with the activity list. Events from the bridge do not write into
 * that reading; they only mark it as out of date, so what is shown comes from a fresh request.
 * Clearing the activity names the same key. The token panel shares nothing with that reading.
 */
import type { AgentActivity } from '@corvane/bridge/agents/requests.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { SettingReading, useSettingChange } from '../bucket-settings/index.ts';
import { useChange, useRead } from '../requests/index.ts';
import { formatExactTime } from '../text/formatDateTime.ts';
import { pluralizeCount } from '../text/formatNumbers.ts';
import { Button, ExactName, StatusPill } from '../ui/index.ts';
import { WorkbenchPanel } from '../workbench/index.ts';

/**
 * The reading, the event handler and the Clear button must all use this one key; with another, one
 * of them would miss the list on screen.
 */
const activityKey = ['agentActivity'];
/**
 * Label and tone for each outcome, in that order, since Entry takes the pair apart by position.
 * The const assertion keeps the tones as literal types instead of plain strings.
 */
const outcomes = {
  success: ['Done', 'good'],
  failed: ['Failed', 'bad'],
  blocked: ['Refused', 'warn'],
} as const;

/** What waits for the user, and what assistants have done. */
export function AgentApprovals() {
  const queryClient = useQueryClient();
  useEffect(() => {
    // An event's payload is ignored. Whichever of the three events fires, both lists are asked for
    // anew, so the count and the entries cannot drift apart.
    const refresh = () => void queryClient.invalidateQueries({ queryKey: activityKey });
    // Each subscription returns the function that ends it; the cleanup calls them all, or a panel
    // opened again would leave its old listeners behind.
    const ends = [
      api.onMcpActivity(refresh),
      api.onMcpApprovalRequested(refresh),
      api.onMcpApprovalSettled(refresh),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [queryClient]);
  const reading = useRead({
    key: activityKey,
    async request() {
      // Both requests run side by side, and if either rejects, the whole reading fails rather than
      // showing half.
      const [{ approvals }, { activity }] = await Promise.all([
        api.mcpListPendingApprovals(),
        api.mcpGetActivity(),
      ]);
      // Only the number of approvals is kept, as the questions themselves are put elsewhere: three
      // waiting approvals become 3.
      return { success: true as const, waiting: approvals.length, activity };
    },
    isGlobal: true,
    staleTime: 0,
  });
  const clear = useChange({ request: () => api.mcpClearActivity(), touches: () => [activityKey] });
  return (
    <WorkbenchPanel
      panel="ai-agent-approvals"
      title="Approvals and activity"
      description="Each change opens a question over whatever you do. All of this is in the audit log, too."
      actions={
        <Button variant="outline" size="sm" onClick={() => clear()}>
          Clear
        </Button>
      }
    >
      <SettingReading reading={reading} what="activity" loadingText="Loading the activity">
        {({ waiting, activity }) => (
          <>
            {waiting > 0 && (
              <p className="text-warning">{pluralizeCount(waiting, 'change')} waiting for you.</p>
            )}
            {activity.length === 0 ? (
              <p className="text-muted">No assistant has asked for anything since Corvane was started.</p>
            ) : (
              <ul
                aria-label="Activity"
                className="max-h-80 divide-y divide-line overflow-y-auto rounded-md border border-line"
              >
                {activity.map((entry) => (
                  <Entry key={entry.id} entry={entry} />
                ))}
              </ul>
            )}
          </>
        )}
      </SettingReading>
    </WorkbenchPanel>
  );
}

function Entry({ entry }: { entry: AgentActivity }) {
  const { at, agent, accountLabel, action, place, outcome, detail } = entry;
  // A blocked entry, for example, yields the label Refused and the tone warn.
  const [label, tone] = outcomes[outcome];
  return (
    <li className="flex items-start gap-3 px-3 py-2">
      <div className="wrap-anywhere min-w-0 flex-1">
        <p>
          {action}
          {place && (
            <>
              {': '}
              <ExactName name={place} />
            </>
          )}
        </p>
        <p className="text-muted text-xs">
          {formatExactTime(at)} · <ExactName name={agent} className="text-xs" /> · {accountLabel}
        </p>
        {detail && <p className="text-muted text-xs">{detail}</p>}
      </div>
      <StatusPill tone={tone}>{label}</StatusPill>
    </li>
  );
}

/** Shuts out whoever has got hold of the token. */
export function AgentToken() {
  const rotate = useChange({ request: () => api.mcpRotateToken(), reason: 'There is no new token' });
  const { run, isPending } = useSettingChange(
    async () => {
      // Must be awaited before the message is returned: if it throws, nothing is said of a new
      // token.
      await rotate();
      return { title: 'There is a new token', message: 'Your assistants find it by themselves.' };
    },
    { title: 'The old token still holds' },
  );
  return (
    <WorkbenchPanel
      panel="ai-agent-token"
      title="Access token"
      description="Only programs that you start can read it, from a file in Corvane's data folder. A new one shuts out whoever has copied the old one, and says no to all that waits."
      actions={
        <Button variant="outline" size="sm" loading={isPending} onClick={run}>
          Make a new token
        </Button>
      }
    >
      {null}
    </WorkbenchPanel>
  );
}
