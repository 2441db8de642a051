import { messageOf } from '../answers/messageOf.ts';
import type { CapabilityName } from '../connections/index.ts';
import { FailureState } from '../failures/index.ts';
import { obstacleOf } from '../requests/index.ts';
import { InlineNotice, NoticeButton } from '../ui/index.ts';
import { useIsUnsupported } from './useIsUnsupported.ts';

interface Props {
  /** What could not be read, as in "the tags". */
  what: string;
  /** What the sign-in needs for it, as in "s3:GetObjectTagging". */
  permission?: string | undefined;
  /** What a compatible server needs for it. */
  capability?: CapabilityName | undefined;
  reading: { error: Error; isFetching: boolean; refetch: () => unknown };
}

/** Stands for something that could not be read: says why, and lets the user retry. */
export function ReadFailure({ what, permission, capability, reading }: Props) {
  const { error, isFetching, refetch } = reading;
  const isUnsupported = useIsUnsupported(error, capability);
  const isDenied = obstacleOf(error) === 'permission';
  return (
    <FailureState
      title={isDenied ? `You are not allowed to read ${what}` : `Couldn’t load ${what}`}
      error={error}
      permission={permission}
      isUnsupported={isUnsupported}
      isRetrying={isFetching}
      onRetry={refetch}
    />
  );
}

/** What was read last, and whether it could be read again since. */
export interface LastReading<Data> {
  data: Data;
  isRefetchError: boolean;
  isFetching: boolean;
  error: Error | null;
  refetch: () => unknown;
}

/** Stands beside something that is shown as it was read before, when it could not be read again. */
export function RereadFailure({ what, reading }: { what: string; reading: LastReading<unknown> }) {
  if (!reading.isRefetchError) return null;
  return (
    <InlineNotice variant="warning" title={`The ${what} could not be read again`}>
      {messageOf(reading.error, '')}
      <NoticeButton loading={reading.isFetching} onClick={reading.refetch}>
        Try again
      </NoticeButton>
    </InlineNotice>
  );
}
