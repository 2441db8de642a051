import { useEffect, useState } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Spinner } from '../../ui/index.ts';

interface Props {
  bucketName: string;
  sourcePrefix: string;
}

/** Says how much was found in a folder whose move is being planned. */
export function CountingObjects({ bucketName, sourcePrefix }: Props) {
  const [found, setFound] = useState({ scannedObjects: 0, scannedBytes: 0 });
  useEffect(
    () =>
      api.onPrefixMovePlanProgress((event) => {
        if (event.bucketName !== bucketName || event.sourcePrefix !== sourcePrefix) return;
        // An earlier review that the user has left may still count the same folder.
        setFound((now) => (event.scannedObjects > now.scannedObjects ? event : now));
      }),
    [bucketName, sourcePrefix],
  );
  const { scannedObjects, scannedBytes } = found;
  return (
    <p role="status" className="flex items-center gap-2 text-muted tabular-nums">
      <Spinner className="text-accent" />
      Counting objects…
      {scannedObjects > 0 && ` ${formatCount(scannedObjects)} found (${formatObjectSize(scannedBytes)})`}
    </p>
  );
}
