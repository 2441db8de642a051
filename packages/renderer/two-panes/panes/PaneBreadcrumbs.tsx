/*
 * Shows the path of a pane and leads to folders further up. In a bucket, each step of the path
 * passes a prefix to goTo; a local pane has one button to its parent and the folder's path beside
 * it.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CornerLeftUp } from 'lucide-react';
import { BucketPath } from '../../objects/index.ts';
import { IconButton, ItemName } from '../../ui/index.ts';
import { s3Place } from '../places.ts';
import type { Pane } from './usePane.ts';

/** Where a pane stands, and the ways up from there. */
export function PaneBreadcrumbs({ pane: { side, state, parent, goTo } }: { pane: Pane }) {
  // For a bucket, the new place keeps the bucket and replaces the prefix alone. A local pane
  // without a parent has its button disabled.
  const { kind, bucket, prefix, localPath } = state;
  return (
    <div className="flex h-9 shrink-0 items-center border-line border-y px-1.5">
      {kind === 's3' ? (
        <BucketPath
          label={`Path in ${side} pane`}
          bucketName="/"
          currentPath={prefix}
          onOpen={(next) => goTo(s3Place(bucket, next))}
        />
      ) : (
        <>
          <IconButton
            compact
            label={`Go to parent folder in ${side} pane`}
            disabled={!parent}
            onClick={() => parent && goTo(parent)}
          >
            <CornerLeftUp aria-hidden />
          </IconButton>
          <div title={visibleName(localPath)} className="min-w-0 flex-1 px-1.5 font-medium">
            <ItemName name={localPath || 'Choose a folder'} />
          </div>
        </>
      )}
    </div>
  );
}
