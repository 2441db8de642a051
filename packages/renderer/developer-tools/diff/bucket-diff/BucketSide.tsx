/*
 * Draws the name and prefix fields of one side and keeps no state, as the caller holds the place.
 */
import { Section, TextField } from '../../../ui/index.ts';
import type { BucketPlace } from './compareBuckets.ts';

interface Props {
  title: string;
  place: BucketPlace;
  /**
   * Gets a copy with one field replaced, so the other one keeps its value.
   */
  onChange: (place: BucketPlace) => void;
}

/** Which objects one side has. */
export function BucketSide({ title, place, onChange }: Props) {
  return (
    <Section title={title}>
      <div className="grid grid-cols-2 gap-2">
        <TextField
          label="Bucket name"
          value={place.bucketName}
          onChange={(bucketName) => onChange({ ...place, bucketName })}
        />
        <TextField
          label="Prefix filter (optional)"
          value={place.prefix}
          onChange={(prefix) => onChange({ ...place, prefix })}
        />
      </div>
    </Section>
  );
}
