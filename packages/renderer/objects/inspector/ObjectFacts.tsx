/*
 * Shows an inspected object's facts as property rows, first from the list's item and then from the
 * metadata once it is read. The metadata read last stays in state as a pattern for the skeleton
 * rows: while a read runs, its labels and number of rows are used, but not its values. A failure
 * adds a notice with a retry button below the rows. The status for screen readers and the notice
 * both use isGone to tell a missing object from other failures.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { obstacleOf } from '../../requests/index.ts';
import { InlineNotice, NoticeButton, PropertyRow, Section, Skeleton } from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { headerFacts, listedFacts, userFacts } from './describeObject.tsx';
import { type InspectedMetadata, isGone } from './useInspectedMetadata.ts';

/** What most objects have. */
const usual: ObjectMetadata = { userMetadata: {}, serverSideEncryption: 'AES256' };

interface Props extends InspectedMetadata {
  item: ObjectListItem;
}

/**
 * What is known of an object: at once what the list tells, then what S3 does. Until then there is room for as much as
 * the last object had, so that nothing moves from one to the next.
 */
export function ObjectFacts({ item, metadata, error, retry }: Props) {
  const [last, setLast] = useState(usual);
  // Set while rendering, not in an effect, so React renders again with the new value before it
  // goes on to the children. The comparison ends this: on the next pass both are the same object.
  if (metadata && metadata !== last) setLast(metadata);
  const { userMetadata } = metadata ?? last;
  // The three facts come from one source at a time. A field that the metadata lacks is not filled
  // in from the list.
  const listed = metadata
    ? {
        size: metadata.contentLength,
        // S3 names every class but this one.
        storageClass: metadata.storageClass ?? 'STANDARD',
        lastModified: metadata.lastModified,
      }
    : item;
  // After a failed read with nothing to show, skeletons would promise values that are not coming.
  // If metadata is there beside the error, both the rows and the notice appear.
  const isShown = !error || metadata !== undefined;
  return (
    <>
      <Section title="Metadata">
        <p role="status" className="sr-only">
          {statusOf({ metadata, error })}
        </p>
        {listedFacts(listed).map((fact) => (
          <PropertyRow key={fact.label} {...fact} />
        ))}
        {isShown &&
          headerFacts(metadata ?? last).map((fact) => (
            <PropertyRow
              key={fact.label}
              {...(metadata ? fact : { label: fact.label, value: <Skeleton className="w-3/5" /> })}
            />
          ))}
        {error && <ReadFailure error={error} onRetry={retry} />}
      </Section>
      {isShown && Object.keys(userMetadata).length > 0 && (
        <Section title="User metadata">
          {userFacts(metadata ?? last).map((fact) =>
            metadata ? (
              <PropertyRow key={fact.label} {...fact} />
            ) : (
              <Skeleton key={fact.label} className="my-2 w-4/5" />
            ),
          )}
        </Section>
      )}
    </>
  );
}

function statusOf({ metadata, error }: Pick<InspectedMetadata, 'metadata' | 'error'>): string {
  // The error is asked about first because metadata can be present along with it.
  if (error) return isGone(error) ? 'Object not found or inaccessible.' : 'Failed to load object metadata.';
  return metadata ? 'Object metadata loaded.' : 'Loading object metadata…';
}

function ReadFailure({ error, onRetry }: { error: Error; onRetry: () => void }) {
  const reason = messageOf(error, "Couldn't load metadata.");
  // A missing object gets fixed words and no reason; it is checked before the permission case, so
  // it wins over it.
  const [title, text] = isGone(error)
    ? [
        'This object is gone',
        'Somebody has deleted or renamed it. Refresh the list to see what is there now.',
      ]
    : obstacleOf(error) === 'permission'
      ? ['No permission to read the metadata', reason]
      : ["Couldn't load metadata", reason];
  return (
    <InlineNotice variant={isGone(error) ? 'info' : 'warning'} title={title} className="mt-2">
      {text}
      <NoticeButton onClick={onRetry}>Try again</NoticeButton>
    </InlineNotice>
  );
}
