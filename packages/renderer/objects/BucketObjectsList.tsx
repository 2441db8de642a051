/*
 * Decides what fills the workspace: the objects of the selected bucket, the progress of emptying
 * it, or a page that helps to get to a bucket. Without a selection, the state of the bucket list
 * picks the page, from signing in to choosing a bucket. The buttons there mostly send window
 * events, so whoever listens for them does the work, and a changed store brings the next page.
 */
import { useStore } from 'zustand';
import {
  requestProfileAuthentication,
  SavedAccountList,
  savedAccountsStore,
  useConnectionKey,
} from '../connections/index.ts';
import { BucketIcon, Button, PageState } from '../ui/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import { ObjectBrowser, type ObjectBrowserProps } from './browser/ObjectBrowser.tsx';
import { useBucketList } from './bucket-list/useBucketList.ts';
import { EmptyingBucket } from './empty-bucket/EmptyingBucket.tsx';
import { useBucketEmptying } from './empty-bucket/emptyingBucketsStore.ts';
import { BrowserIdleState } from './frame/BrowserIdleState.tsx';

/**
 * The name of the bucket is left out of the inherited props because it may be undefined here,
 * while ObjectBrowser gets one that is defined.
 */
export interface BucketObjectsListProps extends Omit<ObjectBrowserProps, 'bucketName'> {
  selectedBucket: string | undefined;
}

/** The Browse workspace: the selected bucket's objects, or what leads to a bucket. */
export function BucketObjectsList({ selectedBucket, ...rest }: BucketObjectsListProps) {
  const { connection } = useConnectionKey();
  // Both hooks run before the first return, since React needs the same hooks in the same order on
  // each render. That is why this one is also called with undefined.
  const emptying = useBucketEmptying(selectedBucket);
  if (selectedBucket === undefined) return <NoBucket />;
  // After a failed emptying the normal browser comes back, so what is left in the bucket can be
  // seen.
  if (emptying && emptying.state !== 'failed')
    return <EmptyingBucket bucketName={selectedBucket} emptying={emptying} {...rest} />;
  // A changed key makes React mount a new browser, so its local state does not carry over from one
  // connection to another. A change of bucket alone keeps it mounted.
  return <ObjectBrowser key={connection} bucketName={selectedBucket} {...rest} />;
}

function NoBucket() {
  const list = useBucketList();
  switch (list.state) {
    case 'loading':
      // Shows nothing while the answer is open, so no page appears that would be wrong a moment
      // later.
      return null;
    case 'signed-out':
      return <NotSignedIn />;
    case 'failed':
      // Being offline changes the title alone. The reason and the button to try again are there in
      // both cases.
      return (
        <PageState
          variant="error"
          title={list.isOffline ? 'Waiting for the network…' : 'The buckets could not be listed'}
          description={<span className="wrap-anywhere select-text">{list.reason}</span>}
          action={
            <Button
              variant="outline"
              onClick={() => sendWindowEvent('mirelo:sidebar-action', { action: 'refresh-buckets' })}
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
          description="Create a bucket to get started."
          action={
            <Button onClick={() => sendWindowEvent('mirelo:sidebar-action', { action: 'create-bucket' })}>
              Create New Bucket
            </Button>
          }
          className="h-full"
        />
      );
    case 'listed':
      return <BrowserIdleState />;
  }
}

function NotSignedIn() {
  // Selects a boolean, so adding a second account does not render this again, but the first one
  // and the removal of the last one do.
  const hasAccounts = useStore(savedAccountsStore, ({ accounts }) => accounts.length > 0);
  return (
    <PageState
      variant="empty"
      icon={<BucketIcon />}
      title="Not signed in"
      description={
        hasAccounts
          ? 'Choose one of your accounts, or add another one.'
          : 'Sign in to see your buckets and what is in them.'
      }
      action={
        <>
          {hasAccounts && (
            <div className="mb-3 flex w-full justify-center">
              <SavedAccountList />
            </div>
          )}
          <Button
            variant={hasAccounts ? 'outline' : 'default'}
            onClick={() => requestProfileAuthentication('accessKey')}
          >
            Use Access Keys
          </Button>
          <Button variant="outline" onClick={() => sendWindowEvent('mirelo:open-compatible-connection')}>
            Connect to S3-compatible storage
          </Button>
        </>
      }
      className="h-full"
    />
  );
}
