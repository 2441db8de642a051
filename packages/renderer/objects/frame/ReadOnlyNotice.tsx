import { useMutation, useQueryClient } from '@tanstack/react-query';
import { Lock } from 'lucide-react';
import { Button, useToast } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';

const minutes = 15;

/** Says above the list that changes are refused while the profile is read-only, and lets them through for a while. */
export function ReadOnlyNotice() {
  const isReadOnly = useReadOnlyProfileGuard();
  const queries = useQueryClient();
  const { push } = useToast();
  const unlock = useMutation({
    async mutationFn() {
      const { profile } = await api.zavuGuardGet();
      const reply = await api.zavuGuardUnlock({ profile, minutes });
      if (!reply.success) throw new Error(reply.error);
    },
    retry: false,
    onError: ({ message }) => push({ variant: 'error', title: 'The profile stays read-only', message }),
    onSettled: () => queries.invalidateQueries({ queryKey: ['activeProfileGuard'] }),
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
        loading={unlock.isPending}
        onClick={() => unlock.mutate()}
        className="hover:not-disabled:bg-warning/10"
      >
        Allow changes for {minutes} minutes
      </Button>
    </section>
  );
}
