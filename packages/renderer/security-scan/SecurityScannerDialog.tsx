/*
 * Puts together the dialog in which a bucket is scanned and the results are read. The list of
 * earlier scans decides what is shown: while its first entry is running there is progress and a
 * stop button, otherwise there are the options, the schedule and the outcome of one scan. The
 * dialog itself keeps just the options for the next scan and the id of the chosen one. Starting,
 * stopping and clearing go through one hook, while progress and the list come from two others for
 * the same bucket.
 */
import { ScanSearch } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../bucket-settings/index.ts';
import { useEffectiveRegion } from '../connections/index.ts';
import {
  Button,
  CollapsibleSection,
  DialogBody,
  FramedDialogFooter,
  PageState,
  WorkDialog,
} from '../ui/index.ts';
import type { ToolDialogProps } from '../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../workbench/index.ts';
import { FindingList } from './findings/FindingList.tsx';
import { RunningScan } from './scans/RunningScan.tsx';
import { ScanChoice } from './scans/ScanChoice.tsx';
import { ScanOptionsForm } from './scans/ScanOptionsForm.tsx';
import { ScanOutcome } from './scans/ScanOutcome.tsx';
import { firstOptions, readOptions } from './scans/scanOptions.ts';
import { useScanChanges } from './scans/useScanChanges.ts';
import { useScanProgress } from './scans/useScanProgress.ts';
import { useScans } from './scans/useScans.ts';
import { ScanSchedule } from './schedule/ScanSchedule.tsx';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath'>;

/** Scans a bucket for public access, secrets and personal data, and shows what was found. A scan goes on when it is closed. */
export function SecurityScannerDialog({ isOpen, onOpenChange, bucketName, currentPath }: Props) {
  const region = useEffectiveRegion();
  const isReadOnly = useReadOnlyProfileGuard();
  // Taken from the path once, when the dialog is first mounted. A later change of `currentPath`
  // does not overwrite what the user has set.
  const [options, setOptions] = useState(() => firstOptions(currentPath));
  // Undefined as long as the user has chosen none; then the first scan in the list is shown.
  const [chosenId, choose] = useState<string>();
  const progress = useScanProgress(bucketName);
  const reading = useScans(bucketName);
  // A reading has no `data` before it was read once. If only a later refresh fails,
  // `isLoadingError` is false and the earlier scans stay on the screen.
  const scans = reading.isPending || reading.isLoadingError ? [] : reading.data.scans;
  // Looks at the first entry alone, so this counts on the list having the latest scan at its head.
  const isRunning = scans[0]?.status === 'running';
  const { start, stop, clear } = useScanChanges(bucketName);
  // An id that is no longer in the list, as after clearing the history, falls back to the first
  // scan. With an empty list this is undefined, and 'Not scanned yet' appears.
  const shown = scans.find(({ id }) => id === chosenId) ?? scans[0];

  // The `key` on the finding list starts it anew for another scan, so none of its state is carried
  // over. The start button waits for the list, because before that nobody knows whether a scan is
  // running.
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="max-w-4xl"
      title={
        <>
          <ScanSearch aria-hidden />
          Security scan
        </>
      }
      description="Finds what strangers can reach, and secrets and personal data in text files. No secret that is found is shown or kept."
    >
      <DialogBody className="flex flex-col gap-5">
        {isReadOnly && <ReadOnlyReason what="scanning and fixing" />}
        {isRunning && <RunningScan progress={progress} />}
        <SettingReading reading={reading} what="earlier scans" loadingText="Loading earlier scans">
          {() =>
            !isRunning && (
              <>
                <CollapsibleSection title="What the next scan looks at" defaultOpen={!shown}>
                  <ScanOptionsForm options={options} onChange={setOptions} />
                </CollapsibleSection>
                <ScanSchedule bucketName={bucketName} />
                {shown ? (
                  <>
                    <ScanChoice scans={scans} shown={shown} onChoose={choose} />
                    <ScanOutcome scan={shown} />
                    <FindingList key={shown.id} scan={shown} isReadOnly={isReadOnly} />
                  </>
                ) : (
                  <PageState
                    variant="empty"
                    icon={<ScanSearch />}
                    title="Not scanned yet"
                    description="The scan reads the beginning of each text file, and changes nothing."
                  />
                )}
              </>
            )
          }
        </SettingReading>
      </DialogBody>
      <FramedDialogFooter>
        {scans.length > 0 && !isRunning && (
          <Button
            variant="ghost"
            className="-ml-3 mr-auto"
            loading={clear.isPending}
            onClick={() => clear.run()}
          >
            Clear history
          </Button>
        )}
        <Button variant="outline" onClick={() => onOpenChange(false)}>
          Close
        </Button>
        {isRunning ? (
          <Button
            variant="destructive"
            loading={stop.isPending}
            loadingText="Stopping…"
            onClick={() => stop.run()}
          >
            Stop scan
          </Button>
        ) : (
          <Button
            disabled={isReadOnly || reading.isPending}
            loading={start.isPending}
            loadingText="Starting…"
            onClick={async () => {
              // Drops the choice of an older scan first; otherwise that one would still be shown
              // when the new scan has ended.
              choose(undefined);
              // The form's state is turned into request options only now, so the scan gets what
              // the form holds at the click.
              await start.run({ region, options: readOptions(options) });
            }}
          >
            {scans.length ? 'Scan again' : 'Start scan'}
          </Button>
        )}
      </FramedDialogFooter>
    </WorkDialog>
  );
}
