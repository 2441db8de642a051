/*
 * Resolves a selection into a download plan, shows it for review, and starts the download once the
 * user has confirmed it. The plan is read when the dialog opens, its id is kept as the sign of the
 * user's agreement, and only that id and the chosen output go on to the start request. Failures to
 * plan replace the plan, while failures to start appear above it. An expired plan has to be
 * resolved and confirmed again before anything can start.
 */
import { saveDialogClosed } from '@corvane/bridge/transfers/downloads.ts';
import { type DownloadPlan, downloadPlanExpired } from '@corvane/bridge/transfers/multiDownload.ts';
import { Download, FileArchive, FolderDown, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange, useRead, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Alert,
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedAcknowledgement,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  PageState,
  useToast,
} from '../../ui/index.ts';
import { openTransfersPanel, type ToolDialogProps } from '../../window/index.ts';
import { type DownloadOutput, DownloadPlanReview } from './DownloadPlanReview.tsx';

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'items' | 'hiddenCount' | 'requestedAt' | 'clearSelection'
>;

/**
 * Looked up by the chosen output, so each value that the review can hand back needs an entry here.
 * The title, icon and start button change together when the user switches.
 */
const outputs = {
  zip: { title: 'Download selection as ZIP', icon: FileArchive, start: 'Save ZIP' },
  folder: { title: 'Download selection into a folder', icon: FolderDown, start: 'Choose folder' },
};

/** Shows all that is in a selection, and saves it in the background once the user has agreed. */
export function ZipDownloadDialog(props: Props) {
  const { isOpen, onOpenChange, hiddenCount = 0 } = props;
  const planning = usePlan(props);
  // Switching the output leaves the confirmation in place, since that is bound to the plan's id
  // alone.
  const [output, setOutput] = useState<DownloadOutput>('zip');
  /** The plan whose manifest the user has confirmed. */
  const [reviewedId, setReviewedId] = useState<string>();
  const { start, isPending, failure, forgetFailure } = useStart(props);

  // While a plan is resolved again the query still holds the former one, so isFetching has to be
  // checked too. Otherwise an outdated manifest could be confirmed next to the loading state.
  const plan = planning.isSuccess && !planning.isFetching ? planning.data.plan : undefined;
  // Recognised by comparing the text, so the failure has to be kept in state exactly as the bridge
  // words it.
  const isExpired = failure === downloadPlanExpired;
  // Comparing ids instead of keeping a boolean makes the agreement lapse by itself: if plan A was
  // ticked and plan B arrives, the box is empty again.
  const isReviewed = plan !== undefined && plan.id === reviewedId;
  // Both the acknowledgement and the start button call this, so it checks the conditions itself
  // and doesn't rely on the button being disabled.
  const confirm = () => plan && isReviewed && !isExpired && start(plan, output);
  // The old failure goes first, as an expiry left in state would keep the start button disabled
  // for the new plan too.
  const planAgain = () => {
    forgetFailure();
    void planning.refetch();
  };
  const again = (
    <Button variant="outline" size="sm" className="text-ink" onClick={planAgain}>
      <RotateCw aria-hidden />
      Resolve again
    </Button>
  );
  const { title, icon: Icon, start: startLabel } = outputs[output];

  // A request to close is ignored while the start is pending, so the dialog remains to show a
  // failure.
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      {/* Of one height, so that nothing moves when the plan comes. */}
      <FramedDialogContent hideClose={isPending} className="h-160 max-w-dialog">
        <FramedDialogHeader>
          <DialogTitle>
            <Icon aria-hidden className="text-muted" />
            {title}
          </DialogTitle>
          <DialogDescription>
            Folder contents are resolved across every S3 page. Paths are preserved. Downloads resume from
            verified objects if they are interrupted.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-4">
          {planning.isFetching && (
            <PageState
              variant="loading"
              title="Resolving the exact object manifest…"
              description="Folders with very many objects take a few minutes."
              className="flex-1"
            />
          )}
          {planning.isError && !planning.isFetching && (
            <PageState
              variant="error"
              title="This selection can't be downloaded"
              description={planning.error.message}
              action={again}
              className="flex-1"
            />
          )}
          {failure && (
            <Alert variant="destructive">
              {failure}
              {isExpired && <div className="mt-2">{again}</div>}
            </Alert>
          )}
          {plan && <DownloadPlanReview {...{ plan, output, hiddenCount }} onOutputChange={setOutput} />}
        </DialogBody>
        {plan && (
          <>
            <FramedAcknowledgement
              label={`Confirm exact ${output === 'zip' ? 'ZIP ' : ''}download manifest`}
              checked={isReviewed}
              onChange={(checked) => setReviewedId(checked ? plan.id : undefined)}
              onConfirm={confirm}
            >
              I reviewed this exact manifest.{' '}
              <span className="text-muted">
                Download requests and data transfer may be billable, especially for archive tiers or Requester
                Pays buckets.
              </span>
            </FramedAcknowledgement>
            <FramedDialogFooter className="border-t-0">
              <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
                Cancel
              </Button>
              <Button disabled={!isReviewed || isExpired} loading={isPending} onClick={confirm}>
                {!isPending && <Download aria-hidden />}
                {startLabel}
              </Button>
            </FramedDialogFooter>
          </>
        )}
      </FramedDialogContent>
    </Dialog>
  );
}

/** Has the selection resolved, anew for each opening. */
function usePlan({ bucketName, items, requestedAt }: Props) {
  // The key holds the time of the request but neither bucket nor items. A new selection therefore
  // gets its own plan only because it comes with another requestedAt. With an infinite stale time,
  // a finished plan isn't resolved again behind the user's back while it is being reviewed.
  return useRead({
    key: ['downloadPlan', requestedAt],
    // Only key and isFolder of each item are passed on; what a folder contains is left to the
    // request.
    request: () =>
      api.multiDownloadPlan({
        bucketName,
        selections: items.map(({ key, isFolder }) => ({ key, isFolder })),
      }),
    reason: 'Could not plan download',
    // A plan may have taken minutes.
    retries: 0,
    staleTime: Number.POSITIVE_INFINITY,
  });
}

/** Asks where to save the download, and leaves the rest to the background. */
function useStart({ onOpenChange, clearSelection }: Props) {
  const { push } = useToast();
  const [failure, setFailure] = useState('');
  // The confirmation in the dialog is the review of its costs.
  const execute = useChange({ request: api.multiDownloadExecute, reason: 'Download failed' });
  const forgetFailure = () => setFailure('');
  // Being single-flight, a second click during the first run doesn't start a second download.
  const { run, isPending } = useSingleFlight(async ({ id }: DownloadPlan, output: DownloadOutput) => {
    forgetFailure();
    /** How many objects are downloaded, without those that the user has left out when asked. */
    let objectCount: number;
    try {
      // Only 'folder' is named in the request; for a ZIP the output stays undefined.
      const request = { planId: id, confirm: true, output: output === 'folder' ? output : undefined };
      ({ objectCount } = await execute(request));
    } catch (error) {
      const reason = messageOf(error, 'Download failed');
      // Closing the save dialog is a change of mind and not an error, so nothing is shown, and the
      // plan can be started again.
      if (reason !== saveDialogClosed) setFailure(reason);
      return;
    }
    push({
      variant: 'success',
      title: 'Download started',
      message: `${formatCount(objectCount)} ${objectCount === 1 ? 'object is' : 'objects are'} downloading in the background. Progress, pause and resume are in Transfers.`,
      action: { label: 'Open Transfers', onClick: openTransfersPanel },
    });
    // Reached only after a successful start. After a failure or a closed save dialog, the
    // selection and this dialog stay as they were.
    clearSelection();
    onOpenChange(false);
  });
  return { start: run, isPending, failure, forgetFailure };
}
