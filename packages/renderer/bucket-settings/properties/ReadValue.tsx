import { RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { messageOf } from '../../messageOf.ts';
import { IconButton, Skeleton, StatusPill } from '../../ui/index.ts';

interface Failed {
  error: Error;
  refetch: () => unknown;
}

type Reading<Data> =
  | { isPending: true }
  | ({ isPending: false; isError: true } & Failed)
  | { isPending: false; isError: false; data: Data };

interface Props<Data> {
  /** What is read, as in "versioning". */
  what: string;
  reading: Reading<Data>;
  children: (data: Data) => ReactNode;
}

/** A property that is read by itself: on its way, there, or "Unknown" with the reason. */
export function ReadValue<Data>({ what, reading, children }: Props<Data>) {
  if (reading.isPending)
    return (
      <>
        <span className="sr-only">Loading…</span>
        <Skeleton className="my-0.5 w-2/5" />
      </>
    );
  return reading.isError ? <Unread what={what} {...reading} /> : children(reading.data);
}

function Unread({ what, error, refetch }: Failed & { what: string }) {
  const reason = messageOf(error, 'The server gave no reason.');
  return (
    <>
      <span className="flex items-center gap-1">
        <Unknown />
        <IconButton label={`Read ${what} again`} className="-my-0.5 size-6" onClick={() => refetch()}>
          <RotateCw className="size-3.5 text-muted" />
        </IconButton>
      </span>
      <span title={reason} className="mt-0.5 line-clamp-3 text-muted text-xs">
        {reason}
      </span>
    </>
  );
}

/** Stands for what could not be read, which is neither "none" nor "off". */
export function Unknown() {
  return <StatusPill tone="warn">Unknown</StatusPill>;
}
