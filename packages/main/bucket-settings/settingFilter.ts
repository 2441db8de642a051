import type { Tag as S3Tag } from '@aws-sdk/client-s3';
import type { SettingFilter } from '@corvane/bridge/bucket-settings/settingFilter.ts';
import { hasOnly, isKey, isListOf, isText, requireInput } from '../requests/inputs.ts';
import { fromS3Tag, toS3Tag } from './tags/s3Tag.ts';

/** The form of a filter that settings of S3 share. */
interface S3Filter {
  Prefix?: string | undefined;
  Tag?: S3Tag | undefined;
  And?: { Prefix?: string | undefined; Tags?: S3Tag[] | undefined } | undefined;
}

export function describeFilter({ Prefix, Tag, And }: S3Filter): SettingFilter {
  return {
    prefix: Prefix,
    tag: Tag && fromS3Tag(Tag),
    and: And && { prefix: And.Prefix, tags: And.Tags?.map(fromS3Tag) },
  };
}

/** S3 takes a single condition only by itself, and several only in an `And`. An empty prefix stands for all objects. */
export function createFilter(filter: SettingFilter): S3Filter {
  // Anything else would stand for all objects too.
  requireInput(isFilter(filter), 'The filter cannot be read, so nothing was saved.');
  const { prefix, tag, and } = filter;
  const [Prefix, another] = new Set([prefix, and?.prefix].filter(Boolean));
  requireInput(!another, 'A filter can have one prefix only');
  const Tags = [...(tag ? [tag] : []), ...(and?.tags ?? [])].map(toS3Tag);
  if (Tags.length > (Prefix ? 0 : 1)) return { And: { Prefix, Tags } };
  return Tags.length ? { Tag: Tags[0] } : { Prefix: Prefix ?? '' };
}

function isFilter(sent: unknown): boolean {
  const isTag = (tag: unknown) => hasOnly(tag, { key: isKey, value: isText }) && isKey(tag.key);
  const isAnd = (and: unknown) => hasOnly(and, { prefix: isText, tags: isListOf(isTag) });
  return hasOnly(sent, { prefix: isText, tag: isTag, and: isAnd });
}
