/*
 * Puts one requested change before the user and sends back a yes or a no. Deny, Allow and Escape
 * all go through one single-flight call, and the dialog has no state for being closed: it stays
 * until its parent stops rendering it. A countdown renders it again each second, and a key filter
 * on the window guards the moment after it opens.
 */
import type { AgentApproval } from '@corvane/bridge/agents/requests.ts';
import { Bot } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../answers/messageOf.ts';
import { useSingleFlight } from '../requests/index.ts';
import { pluralizeCount } from '../text/formatNumbers.ts';
import { formatObjectSize } from '../text/formatObjectSize.ts';
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  Button,
  ExactName,
  InlineNotice,
  PropertyRow,
  useToast,
} from '../ui/index.ts';
import { TextChange } from './TextChange.tsx';

interface Props {
  approval: AgentApproval;
  /** How many more wait behind it. */
  waiting: number;
}

/** Shows a change before an assistant makes it. Everything that others have named stands in a frame of its own. */
export function ApprovalDialog({ approval, waiting }: Props) {
  const { id, agent, accountLabel, bucketName, key, action, before, after, size, keepsVersions } = approval;
  const deny = useRef<HTMLButtonElement>(null);
  const { push } = useToast();
  const left = useSecondsLeft(approval.expiresAt);
  // A successful answer does nothing more here. A failed one leaves the question standing with its
  // buttons, so the user can answer again.
  const { run: respond, isPending } = useSingleFlight(async (approved: boolean) => {
    try {
      const reply = await api.mcpRespondApproval({ id, approved });
      // Turns a refusal in the reply into an exception, so that it ends in the same notice as a
      // call that rejects.
      if (!reply.success) throw new Error(reply.error);
    } catch (error) {
      push({ variant: 'error', title: 'Nothing was changed', message: messageOf(error, '') });
    }
  });
  useDeafToTyping();
  const isDeletion = action === 'delete';
  // Deletion is tested first, since a deletion may come without an earlier text too. After that, a
  // missing earlier text means a new file; an empty one is still a change.
  const title = isDeletion
    ? 'An assistant wants to delete a file'
    : before === undefined
      ? 'An assistant wants to write a new file'
      : 'An assistant wants to change a file';
  return (
    <AlertDialog open>
      <AlertDialogContent
        className="max-w-2xl"
        onOpenAutoFocus={(event) => {
          // Replaces the dialog's own choice of focus, so that a plain Enter lands on Deny and not
          // on Allow.
          event.preventDefault();
          deny.current?.focus();
        }}
        onEscapeKeyDown={(event) => {
          // Escape counts as a no and is sent as one, instead of merely hiding the question.
          event.preventDefault();
          void respond(false);
        }}
      >
        <AlertDialogHeader>
          <AlertDialogTitle>
            <Bot aria-hidden />
            {title}
          </AlertDialogTitle>
          <AlertDialogDescription>
            Nothing happens unless you allow it. No answer within {left} seconds means no.
            {waiting > 0 && ` ${pluralizeCount(waiting, 'more question')} wait behind this one.`}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <div className="rounded-md border border-line bg-canvas px-3 py-1">
          <PropertyRow label="Assistant" value={<ExactName name={agent} />} />
          <PropertyRow label="Profile" value={<ExactName name={accountLabel} />} />
          <PropertyRow label="Bucket" value={<ExactName name={bucketName} />} />
          <PropertyRow
            label="File"
            value={
              <div className="max-h-32 overflow-y-auto">
                <ExactName name={key} />
              </div>
            }
          />
          {size !== undefined && <PropertyRow label="Size" value={formatObjectSize(size)} />}
        </div>
        {after !== undefined && <TextChange before={before ?? ''} after={after} />}
        {!keepsVersions && (isDeletion || before !== undefined) && (
          <InlineNotice variant="warning">
            This cannot be taken back: the bucket keeps no earlier versions.
          </InlineNotice>
        )}
        <AlertDialogFooter>
          <Button ref={deny} variant="outline" disabled={isPending} onClick={() => respond(false)}>
            Deny
          </Button>
          <Button variant="destructive" disabled={isPending} onClick={() => respond(true)}>
            {isDeletion ? 'Allow the deletion' : 'Allow the change'}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

/**
 * Derives the seconds from the end time on every render instead of counting down, so a late tick
 * is made up for by the next one. Reaching zero only shows 0; no answer is sent from here.
 */
function useSecondsLeft(end: number): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  // With 90,400 milliseconds left it gives 90, with 1,500 it gives 2, and after the end it stays
  // at 0.
  return Math.max(0, Math.round((end - now) / 1000));
}

/** In milliseconds without a key before keys count. */
const silence = 700;

/** The question can open under the hands of somebody who types: what was meant for another place decides nothing here. */
function useDeafToTyping(): void {
  useEffect(() => {
    // Opening counts as if a key had just been pressed, so even the first key must come at least
    // 700 milliseconds later. Event timestamps run on the same clock as this value.
    let last = performance.now();
    const swallow = (event: KeyboardEvent) => {
      const isTyping = event.timeStamp - last < silence;
      // The first key after a long enough pause is let through itself and ends the filter for
      // good.
      if (!isTyping) return end();
      // Each swallowed key starts the wait anew. Opened at 1,000, a key at 1,500 and one at 2,100
      // are swallowed; one at 2,900 comes 800 after the last and counts.
      last = event.timeStamp;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    const end = () => {
      for (const name of ['keydown', 'keyup'] as const) window.removeEventListener(name, swallow, true);
    };
    // Listening on the window in the capture phase comes before the focused button and the Escape
    // handler. Releases are caught as well, because the space bar presses a button when it is let
    // go.
    for (const name of ['keydown', 'keyup'] as const) window.addEventListener(name, swallow, true);
    // Also runs if the dialog goes away before any pause; removing listeners a second time does no
    // harm.
    return end;
  }, []);
}
