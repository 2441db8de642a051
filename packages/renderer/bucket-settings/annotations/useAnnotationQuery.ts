/*
 * Asks for the S3 Metadata status of one object, then hands on the query it finds or tells the
 * user in a toast why there is none. An answer that comes after unmounting is dropped, whether it
 * is good or bad.
 */
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useEffect, useRef } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';

/** Finds the query for an object's annotations in the bucket's table of them, and hands it to `onQuery`. */
export function useAnnotationQuery({ bucketName, key }: ObjectAddress, onQuery: (query: string) => void) {
  const { push } = useToast();
  const readStatus = useChange({
    request: () => api.getS3MetadataStatus({ bucketName, annotationKey: key }),
    reason: 'Could not read S3 Metadata status',
  });
  /** The user may look at another object by the time of the answer. */
  const isLeft = useRef(false);
  // Set back to false on each mount, as React's strict mode runs the cleanup once and then mounts
  // again with the same ref.
  useEffect(() => {
    isLeft.current = false;
    return () => {
      isLeft.current = true;
    };
  }, []);

  return useSingleFlight(async () => {
    try {
      const { annotationQuery, status } = await readStatus();
      if (isLeft.current) return;
      // Without a query the read itself has still succeeded, so this is a plain notice;
      // `configured` picks which step the user has to take first.
      if (annotationQuery) onQuery(annotationQuery);
      else
        push({
          title: 'Annotation table not available',
          message: status.configured
            ? 'Enable the annotation table in Bucket settings › Local index › Live S3 Metadata, then wait for AWS to create it.'
            : 'Enable live S3 Metadata with the annotation table in Bucket settings › Local index first.',
          duration: 10_000,
        });
    } catch (error) {
      // A late failure is as stale as a late answer.
      if (isLeft.current) return;
      push({
        variant: 'error',
        title: "Couldn't prepare the Athena query",
        message: messageOf(error, 'Unknown error'),
        duration: 10_000,
      });
    }
  });
}
