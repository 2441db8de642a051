import type { ReactNode } from 'react';
import type { CapabilityName } from '../../connections/index.ts';
import { PageState } from '../../ui/index.ts';
import { type LastReading, ReadFailure, RereadFailure } from '../ReadFailure.tsx';

interface Props<Data> {
  reading:
    | { isPending: true; isLoadingError: false }
    | { isPending: false; isLoadingError: true; error: Error; isFetching: boolean; refetch: () => unknown }
    | ({ isPending: false; isLoadingError: false } & LastReading<Data>);
  /** What is read, as in "lifecycle rules". */
  what: string;
  /** What the sign-in needs for it, as in "s3:GetLifecycleConfiguration". */
  permission: string;
  /** What a server of one's own needs for it. */
  capability?: CapabilityName;
  loadingText: string;
  /** Takes the height that there is, which its last part grows into. */
  fills?: boolean | undefined;
  /** Draws the setting once it was read: until then nobody knows what a change would replace. */
  children: (data: Data) => ReactNode;
}

/** A setting of a bucket: on its way, why it could not be read, or what it is, one part below the other. */
export function SettingReading<Data>({
  reading,
  what,
  loadingText,
  fills = false,
  children,
  ...needs
}: Props<Data>) {
  if (reading.isPending) return <PageState variant="loading" title={loadingText} />;
  if (reading.isLoadingError) return <ReadFailure what={`the ${what}`} reading={reading} {...needs} />;
  return (
    <div className={fills ? 'flex h-full flex-col gap-4 *:last:flex-1' : 'grid grid-cols-1 gap-4'}>
      <RereadFailure what={what} reading={reading} />
      {children(reading.data)}
    </div>
  );
}
