/*
 * Reads the transfer settings and lets the user change the speed limit, beside buttons for the
 * tools that copy between buckets. The limit belongs to no bucket, so it can be changed without
 * one, while the buttons need a selection. TransferEngine reads and SpeedLimit writes under the
 * same key, which ties the shown value to the saved one.
 */
import { SettingReading, useSettingChange } from '../../bucket-settings/index.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { inLargestUnit } from '../../text/formatNumbers.ts';
import { Button, ChoiceField } from '../../ui/index.ts';
import type { WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

interface Props extends Pick<WorkspaceProps, 'onOpenTool'> {
  hasBucket: boolean;
}

/**
 * Shared by the reading and the change below. If the two differed, a saved limit would not be tied
 * to the value on show.
 */
const settingsKey = ['transferSettings'];
const mebibyte = 1024 ** 2;
/** In bytes a second; 0 is no limit. */
const limits = [0, 0.25, 1, 5, 20, 100].map((amount) => amount * mebibyte);

/** How fast uploads may be, and the ways to move whole folders between buckets. */
export function TransferEngine({ hasBucket, onOpenTool }: Props) {
  const reading = useRead({
    key: settingsKey,
    request: () => api.transferGetSettings(),
    isGlobal: true,
    staleTime: 0,
  });
  return (
    <WorkbenchPanel
      panel="transfer-engine"
      title="Transfers"
      description="Copies between buckets and accounts run in the background, and go on after a restart."
    >
      <div className="mb-4 flex flex-wrap gap-2">
        <Button
          variant="outline"
          disabled={!hasBucket}
          onClick={() => onOpenTool('cross-profile-transfer', 'jobs')}
        >
          Open cross-profile Transfer Center
        </Button>
        <Button
          variant="outline"
          disabled={!hasBucket}
          onClick={() => onOpenTool('cross-profile-sync', 'relationships')}
        >
          Compare & Sync
        </Button>
        {!hasBucket && <p className="self-center text-muted">Select a bucket first.</p>}
      </div>
      <SettingReading reading={reading} what="transfer settings" loadingText="Loading the settings">
        {({ bandwidthLimitBps }) => <SpeedLimit limit={bandwidthLimitBps} />}
      </SettingReading>
    </WorkbenchPanel>
  );
}

/**
 * Has no copy of the limit in its state: the field shows what was last read, and a choice goes
 * straight to the settings without a button to save.
 */
function SpeedLimit({ limit }: { limit: number }) {
  const change = useChange({
    request: (bandwidthLimitBps: number) => api.transferSetSettings({ bandwidthLimitBps }),
    touches: () => [settingsKey],
  });
  const { run, isPending } = useSettingChange(
    async (bandwidthLimitBps: number) => {
      await change(bandwidthLimitBps);
      // No title or message for a success, as the field itself shows the new limit. Only a failure
      // has a text, given below.
      return undefined;
    },
    { title: 'The limit stays as it was' },
  );
  // A limit that is not among the presets is added, or the field would have no choice for its
  // current value: 3145728 lands between 1 and 5 MiB. The set drops it if it is a preset. Sorting
  // needs the comparison, as text order would put 104857600 before 262144. Each number becomes a
  // key such as “262144 B/s”, and parseInt reads it back up to the space.
  const choices = [...new Set([...limits, limit])].sort((one, other) => one - other);
  return (
    <div className="max-w-80">
      <ChoiceField
        label="Speed limit"
        hint="It holds for each stream of an upload, not for all together, and for no ordinary download."
        choices={Object.fromEntries(choices.map((each) => [`${each} B/s`, nameLimit(each)]))}
        value={`${limit} B/s`}
        disabled={isPending}
        onChange={(chosen) => run(Number.parseInt(chosen, 10))}
      />
    </div>
  );
}

function nameLimit(bytesPerSecond: number): string {
  if (bytesPerSecond === 0) return 'No limit';
  const { amount, unit } = inLargestUnit(bytesPerSecond);
  // toFixed rounds to one decimal and Number drops a trailing zero, so 5 is shown as “5” and not
  // “5.0”, and 1.26 as “1.3”.
  return `${Number(amount.toFixed(1))} ${unit}/s`;
}
