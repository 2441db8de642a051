import type { Tag } from '@aws-sdk/client-s3';

/** The header value that gives an object these tags; none without tags. */
export function tagsToTaggingHeader(tagSet: readonly Partial<Tag>[] | undefined): string | undefined {
  if (!tagSet?.length) return undefined;
  return tagSet
    .map(({ Key = '', Value = '' }) => `${encodeURIComponent(Key)}=${encodeURIComponent(Value)}`)
    .join('&');
}
