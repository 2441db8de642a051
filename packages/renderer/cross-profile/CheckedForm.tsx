import { type ReactNode, useEffect, useRef, useState } from 'react';
import { messageOf } from '../answers/messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../requests/index.ts';
import { Alert, Button, DialogBody, FramedDialogFooter } from '../ui/index.ts';

interface Props {
  /** Whether something was filled in that would be lost. */
  isChanged: boolean;
  check: {
    label: string;
    pendingLabel: string;
    isPending: boolean;
    /** Absent while something is missing. */
    run: (() => void) | undefined;
    cancel?: () => void;
  };
  accept: {
    label: string;
    pendingLabel: string;
    /** Absent until the check was passed. */
    run: (() => Promise<void>) | undefined;
    /** What it is called when it fails, and what is said when nobody knows why. */
    failure: { title: string; message: string };
  };
  /** What the check has found, as it is shown. */
  outcome: ReactNode;
  /** Changes with the outcome, which then comes into sight. */
  news: unknown;
  /** The fields. */
  children: ReactNode;
}

/** A dialog's form that is checked before it is accepted. Enter does what comes next. */
export function CheckedForm({ isChanged, check, accept, outcome, news, children }: Props) {
  const [refusal, setRefusal] = useState('');
  const { run: runAccept, isPending: isAccepting } = useSingleFlight(async () => {
    setRefusal('');
    try {
      await accept.run?.();
    } catch (error) {
      if (!(error instanceof ReviewDeclined)) setRefusal(messageOf(error, accept.failure.message));
    }
  });
  const runCheck = () => {
    setRefusal('');
    check.run?.();
  };
  const canCheck = check.run !== undefined && !check.isPending && !isAccepting;
  const canAccept = accept.run !== undefined;

  const end = useRef<HTMLDivElement>(null);
  const latest = refusal || news;
  useEffect(() => {
    if (latest) end.current?.scrollIntoView({ block: 'nearest' });
  }, [latest]);
  return (
    <form
      className="flex min-h-0 flex-1 flex-col"
      data-unsaved={isChanged || undefined}
      onSubmit={(event) => {
        event.preventDefault();
        // A dialog that is opened from here has a form of its own.
        if (event.target !== event.currentTarget) return;
        if (canAccept) void runAccept();
        else if (canCheck) runCheck();
      }}
    >
      <DialogBody className="flex flex-col gap-4 pt-2">
        {children}
        <div ref={end} className="scroll-my-5">
          {outcome}
          {refusal && (
            <Alert variant="destructive" title={accept.failure.title} className="mt-3">
              {refusal}
            </Alert>
          )}
        </div>
      </DialogBody>
      <FramedDialogFooter>
        {check.cancel && check.isPending && (
          <Button variant="ghost" onClick={check.cancel}>
            Cancel
          </Button>
        )}
        <Button
          type={canAccept ? 'button' : 'submit'}
          variant={canAccept ? 'outline' : 'default'}
          disabled={!canCheck}
          loading={check.isPending}
          loadingText={check.pendingLabel}
          onClick={canAccept ? runCheck : undefined}
        >
          {check.label}
        </Button>
        <Button
          type={canAccept ? 'submit' : 'button'}
          variant={canAccept ? 'default' : 'outline'}
          disabled={!canAccept}
          loading={isAccepting}
          loadingText={accept.pendingLabel}
        >
          {accept.label}
        </Button>
      </FramedDialogFooter>
    </form>
  );
}
