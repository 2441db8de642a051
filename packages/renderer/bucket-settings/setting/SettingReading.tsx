import type { ReactNode } from 'react';
import type { CapabilityName } from '../../connections/index.ts';
import { mergeClassNames, PageState } from '../../ui/index.ts';
import { type LastReading, ReadFailure, RereadFailure } from '../ReadFailure.tsx';

interface Props<Data> {
  reading:
    | { isPending: true; isLoadingError: false }
    | { isPending: false; isLoadingError: true; error: Error; isFetching: boolean; refetch: () => unknown }
    | ({ isPending: false; isLoadingError: false } & LastReading<Data>);
  /** What is read, as in "lifecycle rules". */
  what: string;
  /** What the sign-in needs for it, as in "s3:GetLifecycleConfiguration". Nothing for what this computer keeps. */
  permission?: string;
  /** What a compatible server needs for it. */
  capability?: CapabilityName;
  loadingText: string;
  className?: string | undefined;
  /** Draws the setting once it was read: until then nobody knows what a change would replace. */
  children: (data: Data) => ReactNode;
}

/** A setting of a bucket: on its way, why it could not be read, or what it is, one part below the other. */
export function SettingReading<Data>({
  reading,
  what,
  loadingText,
  className,
  children,
  ...needs
}: Props<Data>) {
  if (reading.isPending) return <PageState variant="loading" title={loadingText} />;
  if (reading.isLoadingError) return <ReadFailure what={`the ${what}`} reading={reading} {...needs} />;
  return (
    <div className={mergeClassNames('grid grid-cols-1 gap-4', className)}>
      <RereadFailure what={what} reading={reading} />
      {children(reading.data)}
    </div>
  );
}
