/*
 * Puts what is known of an object, such as its size and type, into one line of text, or shows a
 * spinner or the failure in its place.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { explainFailure } from '../../../failures/index.ts';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { Spinner } from '../../../ui/index.ts';
import type { useObjectInfo } from './useObjectInfo.ts';

/** What is known of the object before anything is asked of it. */
export function QueriedObjectFacts({ reading }: { reading: ReturnType<typeof useObjectInfo> }) {
  return <p className="flex min-h-4 shrink-0 items-center gap-2 text-muted text-xs">{describe(reading)}</p>;
}

/**
 * Pending and failed readings return first, since `reading.data` is destructured after them.
 */
function describe(reading: ReturnType<typeof useObjectInfo>) {
  if (reading.isPending) return <Spinner />;
  if (reading.isLoadingError)
    return `Object info unavailable. ${explainFailure(reading.error, undefined, 's3:GetObject')}`;
  const { size, contentType, detectedFormat, lastModified } = reading.data;
  // Missing facts drop out together with their separators: without a content type and a date, a
  // CSV object of 2,048 bytes reads `Size: 2.00 KB · Detected: CSV`.
  return [
    `Size: ${formatObjectSize(size)}`,
    contentType && `Type: ${visibleName(contentType)}`,
    detectedFormat && `Detected: ${detectedFormat}`,
    lastModified && `Modified: ${formatDateTime(lastModified)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
