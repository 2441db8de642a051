/*
 * Reads a bucket's CORS rules and shows how many there are. An empty list is a successful read and
 * shows "Not configured", whereas a failed read is left to ReadProperty.
 */
import { ReadProperty } from '../../bucket-settings/index.ts';
import { useBucketCors } from '../../permissions/index.ts';
import { countOr } from '../../text/formatNumbers.ts';

/** Whether web pages may use a bucket from a browser. */
export function CorsProperty({ bucketName }: { bucketName: string }) {
  const reading = useBucketCors(bucketName);
  return (
    <ReadProperty
      label="CORS"
      what="the CORS rules"
      permission="s3:GetBucketCORS"
      capability="cors"
      reading={reading}
    >
      {({ rules }) => countOr('Not configured', rules.length, 'rule')}
    </ReadProperty>
  );
}
