/*
 * Reads a bucket's website configuration and shows one of three results: disabled, enabled, or
 * enabled with a link.
 */
import { ReadProperty, useBucketWebsite } from '../../bucket-settings/index.ts';
import { StatusPill } from '../../ui/index.ts';
import { ExternalLink } from './ExternalLink.tsx';

/** Whether a bucket is a website, and where. */
export function WebsiteProperty({ bucketName }: { bucketName: string }) {
  const reading = useBucketWebsite(bucketName);
  return (
    <ReadProperty
      label="Static website"
      what="the website"
      permission="s3:GetBucketWebsite"
      capability="website"
      reading={reading}
    >
      {({ config, websiteUrl }) => {
        if (!config) return <StatusPill>Disabled</StatusPill>;
        // The address can be missing although the website is on, as on a compatible server; a link
        // would then have nowhere to lead.
        if (!websiteUrl) return <StatusPill tone="good">Enabled</StatusPill>;
        return <ExternalLink address={websiteUrl}>Enabled</ExternalLink>;
      }}
    </ReadProperty>
  );
}
