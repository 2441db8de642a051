import { visibleText } from '@corvane/bridge/visibleText.ts';
import { RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import type { CapabilityName } from '../../connections/index.ts';
import { obstacleOf } from '../../requests/index.ts';
import { IconButton, PropertyRow, Skeleton, StatusPill } from '../../ui/index.ts';
import { useIsUnsupported } from '../useIsUnsupported.ts';

interface Failed {
  error: Error & { code?: string | undefined };
  isFetching: boolean;
  refetch: () => unknown;
}

type Reading<Data> =
  | { isPending: true }
  | ({ isPending: false; isError: true } & Failed)
  | { isPending: false; isError: false; data: Data };

interface Subject {
  /** What is read, as in "versioning". */
  what: string;
  /** What a refusal means that the sign-in lacks, as in "s3:GetBucketVersioning". Otherwise the server's words say it. */
  permission?: string;
  /** What a server needs for it. */
  capability?: CapabilityName;
  /** Stands for it on a server that does not have it. */
  unsupported?: string;
  /** Stands for what could not be read. */
  unread?: string;
}

interface Props<Data> extends Subject {
  reading: Reading<Data>;
  children: (data: Data) => ReactNode;
}

/** A property that is read by itself: on its way, there, "Not supported", or "Unknown" with the reason. */
export function ReadValue<Data>({ reading, children, ...subject }: Props<Data>) {
  if (reading.isPending)
    return (
      <>
        <span className="sr-only">Loading…</span>
        <Skeleton className="my-0.5 w-2/5" />
      </>
    );
  return reading.isError ? <Unread {...subject} {...reading} /> : children(reading.data);
}

/** A `ReadValue` with its label, for a setting of the bucket. */
export function ReadProperty<Data>({ label, ...value }: Props<Data> & { label: string }) {
  return <PropertyRow label={label} value={<ReadValue {...value} />} />;
}

function Unread({
  what,
  permission,
  capability,
  unsupported = 'Not supported',
  unread,
  error,
  isFetching,
  refetch,
}: Failed & Subject) {
  const isUnsupported = useIsUnsupported(error, capability);
  if (isUnsupported) return <span className="text-muted">{unsupported}</span>;
  const message = messageOf(error, 'The server gave no reason.');
  const isDenied = permission && obstacleOf(error) === 'permission';
  const reason = isDenied ? `You lack the permission ${permission}.` : message;
  return (
    <>
      <span className="flex items-center gap-1">
        <Unknown>{unread}</Unknown>
        <IconButton
          label={`Read ${what} again`}
          className="-my-0.5 size-6"
          loading={isFetching}
          onClick={() => refetch()}
        >
          <RotateCw className="size-3.5 text-muted" />
        </IconButton>
      </span>
      <span title={visibleText(message)} className="mt-0.5 line-clamp-3 text-muted text-xs">
        {visibleText(reason)}
      </span>
    </>
  );
}

/** Stands for what could not be read, which is neither "none" nor "off". */
export function Unknown({ children = 'Unknown' }: { children?: string | undefined }) {
  return <StatusPill tone="warn">{children}</StatusPill>;
}
