/*
 * Shows how a distribution's last 30 days of traffic compare with CloudFront's flat-rate plans. It
 * opens with an explanation of what will be read and what that costs, and sends the request only
 * when the button is pressed. The result, whether an analysis or a failure, is kept in one
 * `outcome` that decides what the body shows and how the button is worded.
 */
import type { PlanAnalysis } from '@corvane/bridge/delivery/plans.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../../../requests/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
} from '../../../ui/index.ts';
import { PlanAnalysisView } from './PlanAnalysisView.tsx';

interface Props {
  distributionId: string;
  onClose: () => void;
}

/** Compares a distribution's last month with CloudFront's flat-rate plans. It asks first, as the figures cost money. */
export function PlanAdvisorDialog({ distributionId, onClose }: Props) {
  // Declares the request without sending it; unlike a read on opening, it waits for `analyze`.
  const read = useChange({
    request: () => api.cloudFrontPlanAdvisor({ distributionId }),
    reason: 'Unknown error',
  });
  // Undefined until a first attempt has ended. After that it holds either an analysis or a
  // failure, never both, and the body tells them apart by which key is present.
  const [outcome, setOutcome] = useState<{ analysis: PlanAnalysis } | { failure: string }>();
  // `outcome` is not cleared at the start, so an earlier result stays in view during a new attempt
  // and is then replaced, even if the new one fails.
  const { run: analyze, isPending } = useSingleFlight(async () => {
    try {
      setOutcome({ analysis: await read() });
    } catch (error) {
      // The failure is kept in the dialog and not shown as a toast, so it stays readable beside
      // the button that tries again.
      setOutcome({ failure: messageOf(error, 'Plan analysis failed') });
    }
  });
  // Closing is blocked while a request runs, by the dialog's own means as well as by the button,
  // so a paid answer is not thrown away unseen.
  return (
    <Dialog open onOpenChange={() => !isPending && onClose()}>
      <FramedDialogContent className="max-w-3xl" hideClose={isPending}>
        <FramedDialogHeader>
          <DialogTitle>Flat-rate plan advisor</DialogTitle>
          <DialogDescription>
            Compare {distributionId}'s last 30 days of traffic with CloudFront's flat-rate plans and an
            estimated pay-as-you-go bill.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-4">
          {!outcome && <Explanation />}
          {outcome && 'failure' in outcome && (
            <InlineNotice variant="danger" title="Usage could not be analyzed">
              {outcome.failure}
            </InlineNotice>
          )}
          {outcome && 'analysis' in outcome && <PlanAnalysisView analysis={outcome.analysis} />}
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" disabled={isPending} onClick={onClose}>
            Close
          </Button>
          <Button loading={isPending} loadingText="Analyzing…" onClick={() => analyze()}>
            {outcome ? 'Analyze again' : 'Analyze last 30 days'}
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}

/**
 * Shown until the first outcome. The rights and the two metrics are written out by hand, so they
 * have to be kept in line with what the request really reads.
 */
function Explanation() {
  return (
    <>
      <p>
        Reads the distribution configuration and two CloudWatch metrics (<code>Requests</code> and{' '}
        <code>BytesDownloaded</code>, daily sums, <span className="whitespace-nowrap">us-east-1</span>).
        Nothing is changed.
      </p>
      <p>
        Requires <code>cloudfront:GetDistribution</code> and <code>cloudwatch:GetMetricData</code>.
        GetMetricData is billed per metric requested (2 metrics, a fraction of a cent).
      </p>
      <p>
        Corvane cannot see which pricing plan this distribution uses: AWS exposes no API for it. Check the
        CloudFront console for the current plan.
      </p>
    </>
  );
}
