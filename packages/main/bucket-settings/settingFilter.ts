import type { Tag as S3Tag } from '@aws-sdk/client-s3';
import type { SettingFilter } from '@corvane/bridge/bucket-settings/settingFilter.ts';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { hasOnly, isKey, isListOf, isText, requireInput } from '../inputs.ts';
import { taggingOf } from './tags/objectTags.ts';

/** The form of a filter that settings of S3 share. */
interface S3Filter {
  Prefix?: string | undefined;
  Tag?: S3Tag | undefined;
  And?: { Prefix?: string | undefined; Tags?: S3Tag[] | undefined } | undefined;
}

export function describeFilter({ Prefix, Tag, And }: S3Filter): SettingFilter {
  return {
    prefix: Prefix,
    tag: Tag && describeTag(Tag),
    and: And && { prefix: And.Prefix, tags: And.Tags?.map(describeTag) },
  };
}

const describeTag = ({ Key = '', Value = '' }: S3Tag): Tag => ({ key: Key, value: Value });

/** S3 takes a single condition only by itself, and several only in an `And`. An empty prefix stands for all objects. */
export function createFilter(filter: SettingFilter): S3Filter {
  // Anything else would stand for all objects too.
  requireInput(isFilter(filter), 'The filter cannot be read, so nothing was saved.');
  const { prefix, tag, and } = filter;
  const [Prefix, another] = new Set([prefix, and?.prefix].filter(Boolean));
  requireInput(!another, 'A filter can have one prefix only');
  const { TagSet: Tags = [] } = taggingOf([...(tag ? [tag] : []), ...(and?.tags ?? [])]);
  if (Tags.length > (Prefix ? 0 : 1)) return { And: { Prefix, Tags } };
  return Tags.length ? { Tag: Tags[0] } : { Prefix: Prefix ?? '' };
}

function isFilter(sent: unknown): boolean {
  const isTag = (tag: unknown) => hasOnly(tag, { key: isKey, value: isText }) && isKey(tag.key);
  const isAnd = (and: unknown) => hasOnly(and, { prefix: isText, tags: isListOf(isTag) });
  return hasOnly(sent, { prefix: isText, tag: isTag, and: isAnd });
}
