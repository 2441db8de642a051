/*
 * Shows a warning strip while the guard hook reports a read-only profile, with a button that lets
 * changes through for 15 minutes. A click runs through `useSingleFlight` to `unlock`, which sends
 * the request and names `activeProfileGuard` as the data it touches. The strip keeps no visibility
 * state of its own: it goes and returns with the hook's answer.
 */
import { Lock } from 'lucide-react';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import { Button, useToast } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';

const minutes = 15;

/** Says above the list that changes are refused while the profile is read-only, and lets them through for a while. */
export function ReadOnlyNotice() {
  const isReadOnly = useReadOnlyProfileGuard();
  const { push } = useToast();
  const unlock = useChange({
    // Reads the profile at the time of the click, so the unlock names the one reported then and
    // not one from an earlier render.
    async request() {
      const { profile } = await api.zavuGuardGet();
      return api.zavuGuardUnlock({ profile, minutes });
    },
    touches: () => [['activeProfileGuard']],
  });
  // A failure ends here as a toast; the strip stays, and the button can be pressed again.
  const { run: allow, isPending } = useSingleFlight(async () => {
    try {
      await unlock();
    } catch (error) {
      push({ variant: 'error', title: 'The profile stays read-only', message: messageOf(error, '') });
    }
  });

  if (!isReadOnly) return null;
  return (
    <section
      aria-label="Read-only profile"
      className="flex shrink-0 flex-wrap items-center gap-x-2 gap-y-1 border-warning-line border-b bg-warning-surface py-1 pr-2 pl-3 text-warning text-xs"
    >
      <Lock aria-hidden className="size-3.5 shrink-0" />
      <p className="mr-auto">This profile is read-only: changes are refused.</p>
      <Button
        variant="ghost"
        size="sm"
        loading={isPending}
        onClick={allow}
        className="hover:not-disabled:bg-warning/10"
      >
        Allow changes for {minutes} minutes
      </Button>
    </section>
  );
}
