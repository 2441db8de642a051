/*
 * Arranges the properties of a bucket in titled sections and gives each part that reads something
 * the bucket's name, and nothing else. It has no loading or error state of its own, so one slow or
 * failed property does not hold up its neighbours. Properties without a component yet are merely
 * named, in the section where they belong.
 */
import { Section } from '../../ui/index.ts';
import { AwaitedProperties } from './AwaitedProperties.tsx';
import { BucketTagBadges } from './BucketTagBadges.tsx';
import { IdentityProperties } from './IdentityProperties.tsx';
import { StorageProperties } from './StorageProperties.tsx';
import { VersioningProperty } from './VersioningProperty.tsx';
import { WebsiteProperty } from './WebsiteProperty.tsx';

/** A bucket's properties. Each is read by itself, and shows as soon as it is there. */
export function BucketPropertiesContent({ bucketName }: { bucketName: string }) {
  // The padding is set on direct children and the lines are drawn between them, so a wrapper
  // around several sections would count as one.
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
        <AwaitedProperties names={['Public access', 'Bucket policy', 'ACL grants']} />
      </Section>
      <Section title="Lifecycle & Replication">
        <AwaitedProperties names={['Lifecycle', 'Replication', 'Notifications']} />
      </Section>
      <Section title="Access & Hosting">
        <WebsiteProperty bucketName={bucketName} />
        <AwaitedProperties names={['CORS']} />
      </Section>
      <Section title="Tags">
        <BucketTagBadges bucketName={bucketName} />
      </Section>
    </div>
  );
}
