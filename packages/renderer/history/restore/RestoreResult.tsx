/*
 * Shows how a restore ended and offers the way on. A run that finished goes to Outcome, which
 * reports counts, failures and what restored objects lack; a run that stopped goes to Stop, which
 * gives the reason and how far it came. Both share one footer, where planning again is offered
 * unless the run finished without a failure.
 */
import type { RestoreOutcome } from '@corvane/bridge/history/restore.ts';
import { RequestFailure } from '../../answers/answerOf.ts';
import { explainFailure } from '../../failures/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Badge, Button, DialogBody, FramedDialogFooter, InlineNotice } from '../../ui/index.ts';
import { KeyTable, reasonWithCode } from './KeyTable.tsx';
import type { EndedRun } from './useRestoreRun.ts';

interface Props {
  run: EndedRun;
  /** Leads to a new plan for the same moment. */
  onPlanAgain: () => void;
  /**
   * Called by the Done button, whether the restore went well or not.
   */
  onLeave: () => void;
}

/** How a restore ended. */
export function RestoreResult({ run, onPlanAgain, onLeave }: Props) {
  // Objects that were restored but lack something do not count as failures, so they alone bring no
  // "Try again".
  const isDone = run.state === 'finished' && run.outcome.failedCount === 0;
  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        {run.state === 'finished' ? <Outcome {...run.outcome} /> : <Stop {...run} />}
      </DialogBody>
      <FramedDialogFooter>
        {!isDone && (
          <Button variant="outline" onClick={onPlanAgain}>
            Try again
          </Button>
        )}
        <Button autoFocus onClick={onLeave}>
          Done
        </Button>
      </FramedDialogFooter>
    </>
  );
}

/**
 * The progress decides the wording. With done at 0 the restore "could not run" and no count is
 * given; from 1 on it "did not finish", with a line such as "It had come to 2 of 3 keys."
 */
function Stop({ error, progress: { done, total } }: Extract<EndedRun, { state: 'stopped' }>) {
  // False for an error of another kind, and then the line with the code is left out.
  const code = error instanceof RequestFailure && error.code;
  return (
    <InlineNotice variant="danger" title={done > 0 ? 'Restore did not finish' : 'Restore could not run'}>
      <p>{explainFailure(error)}</p>
      {code && <p>Code: {code}</p>}
      {done > 0 && (
        <p>
          It had come to {formatCount(done)} of {pluralizeCount(total, 'key')}.
        </p>
      )}
    </InlineNotice>
  );
}

/**
 * Judges by failedCount and does not read the outcome's success flag. The lists can be shorter
 * than their counts: with 1,500 failures and one of them listed, the table gets 1,500 as its count
 * and can tell of 1,499 more.
 */
function Outcome({
  restored,
  deleted,
  unchanged,
  failedCount,
  failed,
  lackingCount,
  lacking,
}: RestoreOutcome) {
  const counts = `Restored ${formatCount(restored)}; marked deleted ${formatCount(deleted)}.`;
  // False if no key was unchanged, which React renders as nothing, so both notices can include it
  // without a check.
  const already = unchanged > 0 && `${pluralizeCount(unchanged, 'key')} had nothing left to change.`;
  // The table of lacking objects depends only on its own count, so it can follow a success as well
  // as a failure.
  return (
    <>
      {failedCount > 0 ? (
        <InlineNotice
          variant="danger"
          title={`Restore finished with ${formatCount(failedCount)} error(s). ${counts}`}
        >
          {already} Try again to do the rest. What is restored already is not copied once more.
        </InlineNotice>
      ) : (
        <InlineNotice variant="success" title={`Restore complete. ${counts}`}>
          {already}
        </InlineNotice>
      )}
      {failedCount > 0 && (
        <KeyTable
          label="What has failed"
          heading="Error"
          rows={failed.map((failure) => ({
            key: failure.key,
            action: (
              <Badge variant={failure.action === 'delete' ? 'destructive' : 'warning'} className="capitalize">
                {failure.action}
              </Badge>
            ),
            text: reasonWithCode(failure),
          }))}
          count={failedCount}
        />
      )}
      {lackingCount > 0 && (
        <>
          <InlineNotice
            variant="warning"
            title={`${pluralizeCount(lackingCount, 'restored object')} lack${lackingCount === 1 ? 's' : ''} something of the past version`}
          >
            The past versions are still in the history.
          </InlineNotice>
          <KeyTable
            label="What restored objects lack"
            heading="Restored without"
            rows={lacking.map(({ key, lacks }) => ({ key, text: lacks }))}
            count={lackingCount}
          />
        </>
      )}
    </>
  );
}
