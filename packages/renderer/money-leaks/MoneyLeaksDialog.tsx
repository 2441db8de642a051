/*
 * Ties a request for the money leaks report to a scan and shows what comes of it. An incoming
 * request sets the options and may start a scan; while progress is reported, it takes the place of
 * the options and the report. Afterwards the report can be exported, set beside the bill or
 * followed by another scan. On a server that is only S3-compatible, none of this runs and a notice
 * is shown instead.
 */
import { CircleDollarSign } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { NeedsAws, useProviderCapabilities } from '../connections/index.ts';
import {
  Button,
  CollapsibleSection,
  DialogBody,
  FramedDialogFooter,
  InlineNotice,
  PageState,
  WorkDialog,
} from '../ui/index.ts';
import { ExportMenu } from './report/ExportMenu.tsx';
import { LeakReport } from './report/LeakReport.tsx';
import { useBilledContext } from './report/useBilledContext.ts';
import type { ReportRequest } from './reportRequest.ts';
import { RunningLeakScan } from './scan/RunningLeakScan.tsx';
import { ScanOptionsForm } from './scan/ScanOptionsForm.tsx';
import { firstOptions } from './scan/scanOptions.ts';
import { useLeakScan } from './scan/useLeakScan.ts';

interface Props {
  /**
   * Its token marks a new request, so asking twice for the same bucket is still noticed.
   */
  request: ReportRequest;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

/** Finds storage that costs money for nothing, says how much, and ends it with one lifecycle rule. */
export function MoneyLeaksDialog({ request, isOpen, onOpenChange }: Props) {
  const { isCompatible } = useProviderCapabilities();
  // The request only gives the first value here; later requests reach the options through takeUp.
  const [options, setOptions] = useState(() => firstOptions(request.bucket));
  // The report outlives a closed dialog as long as this component stays mounted, and goes when
  // forget is called.
  const { report, progress, start, stop, forget } = useLeakScan();
  const bill = useBilledContext();

  // An effect event sees the current options and report without making them reasons to run, so
  // editing an option does not take the request up again.
  const takeUp = useEffectEvent(() => {
    // A scan that is under way is left alone, with its options and its report.
    if (start.isPending || isCompatible) return;
    const wanted = firstOptions(request.bucket);
    const isOther = wanted.bucket !== options.bucket;
    // A report on one bucket must not stand under the name of another, so it is dropped together
    // with the old options.
    if (isOther) {
      setOptions(wanted);
      forget();
    }
    // Checks isOther as well, because report still holds the old value in this pass even after
    // forget. For the same bucket, an existing report is shown again without a new scan.
    if (request.startWithReview && (isOther || !report)) {
      setOptions(wanted);
      // Gets the options handed over directly, since the state set just above is only readable
      // after the next render.
      void start.run(wanted);
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new request is taken up once
  useEffect(takeUp, [request.token]);

  // The options section changes its key with the first report and so folds up, and each scan's
  // report is mounted anew under its own id. A failure shows only when no progress does, and an
  // earlier report stays visible below it.
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="max-w-4xl"
      title={
        <>
          <CircleDollarSign aria-hidden />
          Money leaks
        </>
      }
      description="Finds what AWS bills you for nothing: forgotten uploads, old versions, logs without an end. The scan only reads."
    >
      {isCompatible ? (
        <DialogBody>
          <NeedsAws
            feature="The money leaks report"
            description="It is made of what S3, CloudWatch and CloudFront tell. This server has none of them."
          />
        </DialogBody>
      ) : (
        <>
          <DialogBody className="flex flex-col gap-5">
            {progress ? (
              <RunningLeakScan progress={progress} />
            ) : (
              <CollapsibleSection
                key={report ? 'next' : 'first'}
                title={report ? 'What the next scan looks at' : 'What the scan looks at'}
                defaultOpen={!report}
              >
                <ScanOptionsForm options={options} bucket={request.bucket} onChange={setOptions} />
              </CollapsibleSection>
            )}
            {start.problem && !progress && (
              <InlineNotice variant="danger" title="The scan failed">
                {start.problem}
              </InlineNotice>
            )}
            {!progress && report && <LeakReport key={report.scanId} report={report} bill={bill} />}
            {!progress && !report && (
              <PageState
                variant="empty"
                icon={<CircleDollarSign />}
                title="Not scanned yet"
                description="You review what the scan costs and which rights it needs before anything is asked of AWS."
              />
            )}
          </DialogBody>
          <FramedDialogFooter>
            {report && !progress && <ExportMenu report={report} billed={bill.billed} />}
            <Button variant="outline" onClick={() => onOpenChange(false)}>
              Close
            </Button>
            {progress ? (
              <Button
                variant="destructive"
                loading={stop.isPending}
                loadingText="Stopping…"
                onClick={() => stop.run()}
              >
                Stop scan
              </Button>
            ) : (
              <Button loading={start.isPending} loadingText="Starting…" onClick={() => start.run(options)}>
                {report ? 'Scan again' : 'Scan'}
              </Button>
            )}
          </FramedDialogFooter>
        </>
      )}
    </WorkDialog>
  );
}
