/*
 * Lists the background work of the program, with its counts and a button that opens the place
 * where it is managed. Transfers, folder sync and scheduled scans come from three sources but are
 * brought into the same shape, so that one row component can show them. The scans row and the Cost
 * Explorer button are left out on S3-compatible servers. Missing counts are told apart from counts
 * of zero.
 */
import { ArrowLeftRight, ChartNoAxesColumn, FolderSync, type LucideIcon, ScanSearch } from 'lucide-react';
import { useStore } from 'zustand';
import { useProviderCapabilities } from '../../connections/index.ts';
import { useSyncCounts } from '../../folder-sync/index.ts';
import { dataOf } from '../../requests/index.ts';
import { useSchedules } from '../../security-scan/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { transfersPanelStore } from '../../transfers/index.ts';
import { Button } from '../../ui/index.ts';
import { openTransfersPanel, sendWindowEvent, type WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

interface Counts {
  /**
   * The first three counts are required, while scheduled may be absent and then counts as 0.
   */
  running: number;
  attention: number;
  paused: number;
  /** What waits for its time. */
  scheduled?: number;
}

/** What works in the background, and what of it wants the user. */
export function AutomationCenter({ onNavigate }: Pick<WorkspaceProps, 'onNavigate'>) {
  const { active: running, attention, paused } = useStore(transfersPanelStore, ({ summary }) => summary);
  const { isCompatible } = useProviderCapabilities();
  const schedules = dataOf(useSchedules())?.schedules;
  // Stays undefined until the schedules are there, which the row shows as "Not known". The counts
  // may overlap: an enabled schedule whose last scan failed counts under both attention and
  // scheduled, and a paused one that failed under attention and paused.
  const scans = schedules && {
    running: schedules.filter(({ lastStatus }) => lastStatus === 'started').length,
    attention: schedules.filter(
      ({ lastStatus, newlyPublicCount }) => lastStatus === 'failed' || newlyPublicCount,
    ).length,
    paused: schedules.filter(({ enabled }) => !enabled).length,
    scheduled: schedules.filter(({ enabled, lastStatus }) => enabled && lastStatus !== 'started').length,
  };
  return (
    <WorkbenchPanel
      panel="automation-center"
      title="Automation command center"
      description="What Corvane does by itself for this account. All of it rests while the program is closed."
      actions={
        !isCompatible && (
          <Button variant="outline" size="sm" onClick={() => sendWindowEvent('mirelo:open-cost-explorer')}>
            <ChartNoAxesColumn aria-hidden />
            Cost Explorer
          </Button>
        )
      }
    >
      <ul aria-label="Background work" className="divide-y divide-line rounded-md border border-line">
        <Work
          icon={ArrowLeftRight}
          name="Transfers"
          counts={{ running, attention, paused }}
          onOpen={openTransfersPanel}
        />
        <Work
          icon={FolderSync}
          name="Folder Sync"
          counts={useSyncCounts()}
          onOpen={() => sendWindowEvent('mirelo:open-folder-sync')}
        />
        {!isCompatible && (
          <Work
            icon={ScanSearch}
            name="Scheduled security scans"
            counts={scans}
            onOpen={() => void onNavigate('operate', 'guardrails', { panel: 'scheduled-scans' })}
          />
        )}
      </ul>
    </WorkbenchPanel>
  );
}

interface WorkProps {
  icon: LucideIcon;
  name: string;
  /**
   * Undefined means that the counts are not known, not that nothing runs.
   */
  counts: Counts | undefined;
  onOpen: () => void;
}

/**
 * The visible button text is the same in the rows, so its aria-label adds the name to tell them
 * apart.
 */
function Work({ icon: Icon, name, counts, onOpen }: WorkProps) {
  return (
    <li className="flex items-center gap-3 px-3 py-2">
      <Icon aria-hidden className="size-4 shrink-0 text-muted" />
      <span className="min-w-0 flex-1 truncate font-medium">{name}</span>
      <span className="text-muted tabular-nums">{counts ? <Standing {...counts} /> : 'Not known'}</span>
      <Button variant="outline" size="sm" aria-label={`Open ${name}`} onClick={onOpen}>
        Open
      </Button>
    </li>
  );
}

function Standing({ running, attention, paused, scheduled = 0 }: Counts) {
  // Zero counts become false and are filtered out. With 2 running, 1 paused and 1 wanting
  // attention, the row reads "1 needs you · 2 running · 1 paused".
  const parts = [
    running > 0 && `${formatCount(running)} running`,
    scheduled > 0 && `${formatCount(scheduled)} scheduled`,
    paused > 0 && `${formatCount(paused)} paused`,
  ].filter(Boolean);
  // "Nothing runs" appears when no part is left and nothing wants attention. If attention is the
  // sole count above zero, its text stands alone without a separator.
  return (
    <>
      {attention > 0 && (
        <span className="text-warning">
          {formatCount(attention)} need{attention === 1 && 's'} you{parts.length > 0 && ' · '}
        </span>
      )}
      {parts.join(' · ') || (attention === 0 && 'Nothing runs')}
    </>
  );
}
