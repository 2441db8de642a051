/*
 * Shows a bucket's name, ARN, Region and console link. Name and ARN need no request and stand
 * there at once; the Region is read, and the console address is built from it. On a compatible
 * server the ARN and console rows are left out.
 */
import { ReadValue } from '../../bucket-settings/index.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import { bucketArn } from '../../text/s3Addresses.ts';
import { ExactName, PropertyRow } from '../../ui/index.ts';
import { bucketConsoleUrl } from './bucketConsoleUrl.ts';
import { ExternalLink } from './ExternalLink.tsx';

/** What a bucket is called, and where it is. Only AWS has ARNs and a console. */
export function IdentityProperties({ bucketName }: { bucketName: string }) {
  const { isCompatible } = useProviderCapabilities();
  const reading = useBucketRegion(bucketName);
  // Undefined while the read is pending or has failed. Then there is nothing to copy and no
  // console link, and the same link is missing for a Region whose console is unknown, such as
  // us-iso-east-1.
  const region = reading.isSuccess ? reading.data.region : undefined;
  const arn = bucketArn(bucketName);
  const consoleUrl = region && bucketConsoleUrl(bucketName, region);
  return (
    <>
      <PropertyRow label="Name" value={<ExactName name={bucketName} />} copyable={bucketName} />
      {!isCompatible && <PropertyRow label="ARN" value={<ExactName name={arn} />} copyable={arn} />}
      <PropertyRow
        label="Region"
        value={
          <ReadValue what="the Region" reading={reading}>
            {({ region }) => <ExactName name={region} />}
          </ReadValue>
        }
        copyable={region}
      />
      {!isCompatible && (
        <PropertyRow
          label="Console"
          value={consoleUrl && <ExternalLink address={consoleUrl}>Open in AWS Console</ExternalLink>}
        />
      )}
    </>
  );
}
