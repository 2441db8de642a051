/*
 * Runs a trial of a restore on request and shows its result below the button. A click clears the
 * last result, asks for a drill of the given moment, and stores either the answer or the error in
 * one state. The kind of that value then picks the view: a notice for an error, or the counts with
 * a table of the versions that failed.
 */
import type { RecoveryDrill } from '@corvane/bridge/history/restore.ts';
import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { drillSampleSize, useRecoveryDrill } from '../requests/useRestore.ts';
import { KeyTable, reasonWithCode } from './KeyTable.tsx';

/** Tries on a sample whether the versions that a plan needs can be copied. */
export function RecoveryDrillBox({ moment, disabled }: { moment: Moment; disabled: boolean }) {
  const drill = useRecoveryDrill();
  const [result, setResult] = useState<RecoveryDrill | Error>();
  // The failure is caught in here and kept as a result, so it is shown in this box and not passed
  // on to the caller of run.
  const { run, isPending } = useSingleFlight(async () => {
    // Takes the old result away while the new check runs. This also unmounts its box, so that the
    // ref is called again for the next result and scrolls that one into view too.
    setResult(undefined);
    try {
      setResult(await drill(moment));
    } catch (error) {
      // Anything can be thrown, but the view tells a failure from an answer by instanceof Error. A
      // thrown value of another kind is therefore replaced by an empty Error, or it would be
      // spread into DrillResult.
      setResult(error instanceof Error ? error : new Error());
    }
  });
  return (
    <section aria-label="Recovery drill" className="flex flex-col gap-3 rounded-md border border-line p-3">
      <div className="flex items-center justify-between gap-4">
        <div>
          <h3 className="font-medium">Recovery drill</h3>
          <p className="text-muted text-xs">
            Read-only check of up to {drillSampleSize} historical versions from this plan.
          </p>
        </div>
        <Button
          variant="outline"
          size="sm"
          disabled={disabled}
          loading={isPending}
          loadingText="Checking…"
          onClick={run}
        >
          Run recovery drill
        </Button>
      </div>
      {result && (
        <div ref={showWhole} className="flex flex-col gap-3">
          {result instanceof Error ? (
            <InlineNotice
              variant={result instanceof ReviewDeclined ? 'neutral' : 'danger'}
              title={result instanceof RequestFailure && attention}
            >
              {messageOf(result, 'Recovery drill failed.')}
            </InlineNotice>
          ) : (
            <DrillResult {...result} />
          )}
        </div>
      )}
    </section>
  );
}

/**
 * Shared by two cases: a request that failed, and a drill that was answered but is not ready.
 */
const attention = 'Recovery sample needs attention';

/** The result comes below what the user looks at: in a low window, out of sight. */
const showWhole = (result: Element | null) => result?.scrollIntoView({ block: 'nearest' });

function DrillResult({
  ready,
  sampled,
  restoreCount,
  deleteCount,
  reversibleWrites,
  failures,
}: RecoveryDrill) {
  // The look and title follow ready alone. The note on suspended versioning and the failures each
  // have their own condition, so they can appear in any combination with it.
  return (
    <>
      <InlineNotice
        variant={ready ? 'success' : 'warning'}
        title={ready ? 'Recovery sample is ready' : attention}
      >
        <p>
          {formatCount(sampled)} historical version(s) checked · {formatCount(restoreCount)} restore action(s)
          · {formatCount(deleteCount)} delete-marker action(s).
        </p>
        {!reversibleWrites && (
          <p>Versioning is suspended, so new restore writes would not be fully reversible.</p>
        )}
        {failures.length > 0 && (
          <p>{formatCount(failures.length)} of the checked versions could not be retrieved.</p>
        )}
      </InlineNotice>
      {failures.length > 0 && (
        <KeyTable
          label="Versions that could not be retrieved"
          heading="Error"
          rows={failures.map((failure) => ({ key: failure.key, text: reasonWithCode(failure) }))}
          count={failures.length}
        />
      )}
    </>
  );
}
