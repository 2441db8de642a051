/*
 * Reads the guard of the active profile and draws a strip only while a read-only profile has an
 * unlock time still ahead. Its button sends the profile back to refusing changes, and a failure
 * ends in a toast while the strip stays. The component holds no copy of the guard, so the strip
 * goes when the guard that it reads has changed.
 */
import { LockOpen } from 'lucide-react';
import { messageOf } from '../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../requests/index.ts';
import { formatTime } from '../text/formatDateTime.ts';
import { Button, useToast } from '../ui/index.ts';
import { useProfileGuard } from './useReadOnlyProfileGuard.ts';

/** Says above the workspace until when a read-only profile lets changes through, and ends that on demand. */
export function AllowedChangesNotice() {
  const reply = useProfileGuard();
  const { push } = useToast();
  const lock = useChange({
    request: (profile: string) => api.zavuGuardSet({ profile, readOnly: true }),
    // Names the stored guard as what this change affects; the strip depends on that being read
    // anew.
    touches: () => [['activeProfileGuard']],
  });
  const { run: end, isPending } = useSingleFlight(async (profile: string) => {
    try {
      await lock(profile);
    } catch (error) {
      push({ variant: 'error', title: 'Changes are still allowed', message: messageOf(error, '') });
    }
  });

  // Without an unlock time, 0 stands in, which always lies in the past, so a plain read-only
  // profile shows nothing.
  const { readOnly, unlockedUntil = 0 } = reply?.guard ?? {};
  if (!reply || !readOnly || unlockedUntil <= Date.now()) return null;
  return (
    <section
      aria-label="Changes allowed"
      className="mb-2 flex shrink-0 flex-wrap items-center gap-x-2 gap-y-1 rounded-lg border border-warning-line bg-warning-surface py-1 pr-2 pl-3 text-warning text-xs"
    >
      <LockOpen aria-hidden className="size-3.5 shrink-0" />
      <p className="mr-auto">
        This profile is read-only, but changes are allowed until {formatTime(unlockedUntil)}.
      </p>
      <Button
        variant="ghost"
        size="sm"
        loading={isPending}
        onClick={() => end(reply.profile)}
        className="hover:not-disabled:bg-warning/10"
      >
        Refuse changes again
      </Button>
    </section>
  );
}
