/*
 * Lays out a bucket's properties in six titled sections and hands the bucket's name to each
 * component in them. It reads nothing and holds no state: the components fetch for themselves, so
 * a slow or refused read holds up its own rows and not the sections around it.
 */
import { Section } from '../../ui/index.ts';
import { AccessProperties } from './AccessProperties.tsx';
import { BucketTagBadges } from './BucketTagBadges.tsx';
import { CorsProperty } from './CorsProperty.tsx';
import { IdentityProperties } from './IdentityProperties.tsx';
import { RuleProperties } from './RuleProperties.tsx';
import { StorageProperties } from './StorageProperties.tsx';
import { VersioningProperty } from './VersioningProperty.tsx';
import { WebsiteProperty } from './WebsiteProperty.tsx';

/** A bucket's properties. Each is read by itself, and shows as soon as it is there. */
export function BucketPropertiesContent({ bucketName }: { bucketName: string }) {
  // The dividers and the padding apply to the direct children of this element, so a Section
  // wrapped in another element would lose its own line and spacing.
  return (
    <div className="divide-y divide-line *:py-3">
      <Section title="Identity">
        <IdentityProperties bucketName={bucketName} />
      </Section>
      <Section title="Storage">
        <StorageProperties bucketName={bucketName} />
      </Section>
      <Section title="Security">
        <VersioningProperty bucketName={bucketName} />
        <AccessProperties bucketName={bucketName} />
      </Section>
      <Section title="Lifecycle & Replication">
        <RuleProperties bucketName={bucketName} />
      </Section>
      <Section title="Access & Hosting">
        <CorsProperty bucketName={bucketName} />
        <WebsiteProperty bucketName={bucketName} />
      </Section>
      <Section title="Tags">
        <BucketTagBadges bucketName={bucketName} />
      </Section>
    </div>
  );
}
