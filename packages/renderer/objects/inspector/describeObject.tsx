/*
 * Turns addresses, list entries and metadata into the props of property rows, without reading
 * anything itself. The exported functions choose which facts there are and in what order; three
 * small helpers, text, badge and code, give a value its look. The helpers hand an empty or missing
 * value on as it is, and headerFacts relies on that to drop the rows an object has no value for.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ComponentProps } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { objectArn, objectHttpsUrl, objectUri } from '../../text/s3Addresses.ts';
import { Badge, type BadgeProps, ItemName, type PropertyRow } from '../../ui/index.ts';

/** One line of what is known of an object. */
type Fact = ComponentProps<typeof PropertyRow>;

/** Where an object can be reached. */
export function addressFacts(address: ObjectAddress): Fact[] {
  return [
    code('S3 URI', objectUri(address)),
    code('HTTPS URL', objectHttpsUrl(address)),
    code('ARN', objectArn(address)),
  ];
}

interface Listed {
  size: number | undefined;
  storageClass: string | undefined;
  /**
   * ObjectFacts passes a string when this comes from the metadata, and the item's own value until
   * then.
   */
  lastModified: Date | string | undefined;
}

/** What the list tells as well as S3. */
export function listedFacts({ size, storageClass, lastModified }: Listed): Fact[] {
  // Compared with undefined and not just tested for truth, so that an empty object still gets "0
  // bytes" as its title.
  const bytes = size === undefined ? undefined : `${formatCount(size)} bytes`;
  return [
    { label: 'Size', value: <span title={bytes}>{formatObjectSize(size)}</span> },
    badge('Storage class', storageClass),
    { label: 'Last modified', value: lastModified && formatDateTime(lastModified) },
  ];
}

/** What only S3 tells: the first two of each object, the others where it has them. */
export function headerFacts(metadata: ObjectMetadata): Fact[] {
  const { contentType, objectLockMode, objectLockRetainUntilDate, replicationStatus } = metadata;
  // Any other status, such as OFF, becomes undefined below, and the row is then filtered out.
  const isHeld = metadata.objectLockLegalHoldStatus === 'ON';
  // Each row is built whether or not it has a value. A label made from a missing checksum
  // algorithm does no harm as long as the checksum is missing too, since that row is dropped.
  const optional = [
    text('Cache-Control', metadata.cacheControl),
    text('Content-Disp.', metadata.contentDisposition),
    text('Encoding', metadata.contentEncoding),
    text('Language', metadata.contentLanguage),
    badge('Encryption', metadata.serverSideEncryption),
    code('KMS key', metadata.sseKmsKeyId),
    code(`Checksum (${metadata.checksumAlgorithm})`, metadata.checksumValue),
    badge('Object Lock', objectLockMode, objectLockMode === 'COMPLIANCE' ? 'warning' : 'secondary'),
    text('Retain until', objectLockRetainUntilDate && formatDateTime(objectLockRetainUntilDate)),
    badge('Legal hold', isHeld ? 'ON' : undefined, 'destructive'),
    badge('Replication', replicationStatus, replicationStatus === 'FAILED' ? 'destructive' : 'secondary'),
    code('Version ID', metadata.versionId),
  ];
  // ETag and Content-Type stay outside the filter, so their rows are there for every object. S3
  // puts an ETag in double quotes; they are taken off for both display and copying.
  return [
    code('ETag', metadata.eTag?.replaceAll('"', '')),
    contentType
      ? text('Content-Type', contentType)
      : { label: 'Content-Type', value: <span className="text-muted">unset</span> },
    ...optional.filter(({ value }) => value),
  ];
}

export function userFacts({ userMetadata }: ObjectMetadata): Fact[] {
  // Nothing is filtered here: an entry with an empty value keeps its row, with the name alone.
  return Object.entries(userMetadata).map(([name, value]) => ({
    label: visibleName(name),
    value: value && <span className="font-mono text-code">{visibleName(value)}</span>,
  }));
}

/**
 * A missing or empty value must stay falsy, or headerFacts would keep its row.
 */
const text = (label: string, value: string | undefined): Fact => ({
  label,
  value: value && visibleName(value),
});

const badge = (label: string, value: string | undefined, variant: BadgeProps['variant'] = 'secondary') => ({
  label,
  value: value && <Badge variant={variant}>{visibleName(value)}</Badge>,
});

/** What nobody reads, only compares or passes on: its beginning and its end are enough. */
function code(label: string, value: string | undefined): Fact {
  const line = value && (
    <span title={visibleName(value)} className="block font-mono text-code">
      <ItemName name={value} />
    </span>
  );
  // The raw value is what gets copied, not the form that visibleName makes for the title.
  return { label, value: line, copyable: value };
}
