/*
 * Shows a diagnosis of a refused folder listing, read through `useDiagnosis` while the dialog is
 * open. `isRunning` governs the whole view: during a run the dialog cannot be closed, an earlier
 * result is hidden and a spinner is shown. Afterwards either the findings or an alert appear, and
 * "Run again" fetches anew. The findings get their help actions from here, which lead to other
 * tools through `openTool` or `openAuthDoctor`.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { TriangleAlert } from 'lucide-react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { openAuthDoctor } from '../../connections/index.ts';
import {
  Alert,
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  Spinner,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { DiagnosisView } from './DiagnosisView.tsx';
import { useDiagnosis } from './useDiagnosis.ts';

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'denial' | 'openTool'
>;

/** Explains why a folder may not be listed, and what helps. It only reads. */
export function PermissionDiagnosisDialog({
  isOpen,
  onOpenChange,
  bucketName,
  currentPath,
  denial,
  openTool,
}: Props) {
  const reading = useDiagnosis({ bucketName, path: currentPath, denial }, { enabled: isOpen });
  // True for a repeated run as well as for the first, so both look the same.
  const isRunning = reading.isFetching;
  const diagnosis = isRunning || !reading.isSuccess ? undefined : reading.data.diagnosis;
  // The keys match the `help` value of a finding, such as `request-charges`.
  const help = {
    'request-charges': () => openTool('advanced-features', { tab: 'requesterpays' }),
    'auth-doctor'() {
      // This dialog is closed before the Auth Doctor is asked for. An absent or empty denial is
      // left out instead of being passed on as an empty message.
      onOpenChange(false);
      openAuthDoctor(denial ? { errorMessage: denial } : {});
    },
  };
  // Three things keep the dialog open during a run and belong together: `onOpenChange` is ignored,
  // the header's close control is hidden and "Close" is disabled. The status paragraph stays
  // mounted afterwards, visually hidden, and takes the title of the first finding, so that a
  // screen reader can announce the outcome.
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isRunning && onOpenChange(next)}>
      <FramedDialogContent className="dialog-tall max-w-3xl" hideClose={isRunning}>
        <FramedDialogHeader>
          <DialogTitle>
            <TriangleAlert aria-hidden className="text-warning" />
            Permission diagnosis
          </DialogTitle>
          <DialogDescription>
            Correlate AWS denial context, effective IAM simulation, and readable bucket controls. No settings
            are changed.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="wrap-anywhere grid select-text content-start gap-5">
          <div className="grid gap-1 rounded-md border border-line bg-canvas px-4 py-3">
            <strong>{diagnosis?.action ?? 'Determining action…'}</strong>
            <ExactName name={diagnosis?.resource ?? `s3://${bucketName}/${currentPath}`} />
            {denial && <p className="max-h-20 overflow-y-auto text-muted">{visibleText(denial)}</p>}
          </div>
          <p role="status" className={isRunning ? 'flex items-center gap-2 text-muted' : 'sr-only'}>
            {isRunning ? (
              <>
                <Spinner />
                Running read-only permission probes…
              </>
            ) : (
              diagnosis?.findings[0]?.title
            )}
          </p>
          {!isRunning && reading.isError && (
            <Alert variant="destructive">
              {reading.error instanceof RequestFailure
                ? reading.error.message
                : 'Permission diagnosis failed'}
            </Alert>
          )}
          {diagnosis && <DiagnosisView diagnosis={diagnosis} help={help} />}
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" disabled={isRunning} onClick={() => onOpenChange(false)}>
            Close
          </Button>
          <Button loading={isRunning} loadingText="Diagnosing…" onClick={() => reading.refetch()}>
            Run again
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
