import { useState } from 'react';
import { explainFailure } from '../../failures/index.ts';
import { useRead } from '../../requests/index.ts';

interface Folder {
  bucketName: string;
  sourcePrefix: string;
}

/** Has a move planned each time it is asked to. What is answered after that is dropped is not seen. */
export function useMovePlan({ bucketName, sourcePrefix }: Folder) {
  const [asked, setAsked] = useState<{ destinationPrefix: string; review: string }>();
  const reading = useRead({
    key: ['folderMovePlan', asked],
    request: () =>
      api.prefixMovePlan({ bucketName, sourcePrefix, destinationPrefix: asked!.destinationPrefix }),
    reason: 'Could not review this folder.',
    enabled: asked !== undefined,
    isGlobal: true,
    // A plan may have taken minutes.
    retries: 0,
    staleTime: Number.POSITIVE_INFINITY,
  });
  return {
    plan: reading.isSuccess ? reading.data.plan : undefined,
    isReviewing: reading.isFetching,
    error: reading.error ? explainFailure(reading.error, undefined, 's3:ListBucket') : undefined,
    review: (destinationPrefix: string) => setAsked({ destinationPrefix, review: crypto.randomUUID() }),
    drop: () => setAsked(undefined),
  };
}
