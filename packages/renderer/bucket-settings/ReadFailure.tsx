import { messageOf } from '../messageOf.ts';
import { obstacleOf } from '../requests/index.ts';
import { Button, InlineNotice, NoticeButton, PageState } from '../ui/index.ts';

interface Props {
  /** What could not be read, as in "the tags". */
  what: string;
  /** What the sign-in needs for it, as in "s3:GetObjectTagging". */
  permission: string;
  reading: { error: Error; isFetching: boolean; refetch: () => unknown };
}

/** Stands for something that could not be read: says why, and lets the user try again. */
export function ReadFailure({ what, permission, reading: { error, isFetching, refetch } }: Props) {
  const isDenied = obstacleOf(error) === 'permission';
  return (
    <PageState
      variant={isDenied ? 'permission' : 'error'}
      role="alert"
      title={isDenied ? `You are not allowed to read ${what}` : `Couldn’t load ${what}`}
      description={
        isDenied ? (
          <>
            This sign-in lacks the permission {permission} here.
            <span className="wrap-anywhere mt-2 block text-xs">{error.message}</span>
          </>
        ) : (
          error.message || 'The server gave no reason.'
        )
      }
      action={
        <Button variant="outline" loading={isFetching} onClick={() => refetch()}>
          Try again
        </Button>
      }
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
