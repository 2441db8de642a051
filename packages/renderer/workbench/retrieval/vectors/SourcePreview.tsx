/*
 * Looks for an S3 object in a vector's metadata and offers a button that previews it, or a hint on
 * which fields would make that possible.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Eye } from 'lucide-react';
import { Button } from '../../../ui/index.ts';
import { vectorSourceObject } from './vectorSourceObject.ts';

/**
 * Called with the bucket and key as they were found; the cleaned-up text from visibleName is for
 * the label alone.
 */
export type PreviewSource = (bucketName: string, key: string) => void;

/** Leads to the object that a vector was made of, or says how that can be told. */
export function SourcePreview({ metadata, onPreview }: { metadata: unknown; onPreview: PreviewSource }) {
  const source = vectorSourceObject(metadata);
  if (!source)
    return (
      <p className="text-muted text-xs">
        No S3 source in this vector's metadata (add s3Uri, or source_bucket and source_key, to preview it).
      </p>
    );
  const { bucket, key } = source;
  return (
    <Button variant="outline" size="sm" className="w-fit max-w-full" onClick={() => onPreview(bucket, key)}>
      <Eye aria-hidden />
      <span className="truncate">{visibleName(`Preview s3://${bucket}/${key}`)}</span>
    </Button>
  );
}
