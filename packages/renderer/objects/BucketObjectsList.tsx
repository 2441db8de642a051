import { useEffect } from 'react';
import { sendWindowEvent, tellNotHereYet } from '../app/index.ts';
import { requestProfileAuthentication } from '../connections/index.ts';
import { BucketIcon, Button, PageState } from '../ui/index.ts';
import { useBucketList } from './bucket-list/useBucketList.ts';

export interface BucketObjectsListProps {
  selectedBucket: string | undefined;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  /** A tool to open; a new value for each time. */
  requestedTool: { tool: string; tab?: string | undefined; nonce: number } | undefined;
  onToolOpened: () => void;
  onCurrentPathChange: (path: string) => void;
  onNavigateToBucketKey: (bucket: string, key: string) => void;
}

/** The Browse workspace. It does not list objects yet, and says so. */
export function BucketObjectsList({
  selectedBucket,
  currentPath,
  requestedTool,
  onToolOpened,
}: BucketObjectsListProps) {
  useEffect(() => {
    if (!requestedTool || selectedBucket === undefined) return;
    tellNotHereYet('This tool');
    onToolOpened();
  }, [requestedTool, selectedBucket, onToolOpened]);

  if (selectedBucket === undefined) return <NoBucket />;
  return (
    <PageState
      variant="empty"
      icon={<BucketIcon />}
      title={<span className="select-text">{selectedBucket}</span>}
      description={
        <>
          {currentPath && (
            <span className="wrap-anywhere mb-2 block select-text text-ink">{currentPath}</span>
          )}
          Browsing its objects comes with the next version of Corvane.
        </>
      }
      className="h-full"
    />
  );
}

function NoBucket() {
  const list = useBucketList();
  switch (list.state) {
    case 'loading':
      return null;
    case 'signed-out':
      return (
        <PageState
          variant="empty"
          icon={<BucketIcon />}
          title="Not signed in"
          description="Sign in to see your buckets and what is in them."
          action={<Button onClick={() => requestProfileAuthentication('accessKey')}>Use Access Keys</Button>}
          className="h-full"
        />
      );
    case 'failed':
      return (
        <PageState
          variant="error"
          title="The buckets could not be listed"
          description={<span className="wrap-anywhere select-text">{list.reason}</span>}
          action={
            <Button
              variant="outline"
              onClick={() =>
                sendWindowEvent('mirelo:sidebar-action', { action: 'refresh-buckets', bucket: '' })
              }
            >
              Try again
            </Button>
          }
          className="h-full"
        />
      );
    case 'empty':
      return (
        <PageState
          variant="empty"
          icon={<BucketIcon />}
          title="No buckets yet"
          description="Buckets of this account appear here once there are any."
          className="h-full"
        />
      );
    case 'listed':
      return (
        <PageState
          variant="empty"
          icon={<BucketIcon />}
          title="No bucket selected"
          description="Choose one in the sidebar."
          className="h-full"
        />
      );
  }
}
