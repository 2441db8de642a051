import type { LifecycleRule, LifecycleRuleAndOperator } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';

/**
 * The rule with all its conditions in a filter, as S3 takes them: several in `And`, one alone without. Ceph answers with a
 * prefix beside `And`, and overlooks it there when it comes back: the rule would be for the whole bucket.
 */
export function toSoundRule({ Prefix, Filter, ...rest }: LifecycleRule): LifecycleRule {
  const { Tags = [], ...others } = conditionsOf({ Prefix, Filter });
  const count = Tags.length + Object.keys(others).length;
  if (count > 1) return { ...rest, Filter: { And: { ...others, ...(Tags.length && { Tags }) } } };
  if (count) return { ...rest, Filter: Tags.length ? { Tag: Tags[0] } : others };
  return { ...rest, Filter: Filter ? {} : { Prefix: '' } };
}

/** What a rule's objects have to fulfil, wherever in the rule that stands. */
export function conditionsOf({
  Prefix,
  Filter = {},
}: Pick<LifecycleRule, 'Prefix' | 'Filter'>): LifecycleRuleAndOperator {
  const { And: { Tags = [], ...joined } = {}, Tag, ...alone } = Filter;
  const conditions: Record<string, unknown> = {};
  for (const [name, value] of [{ Prefix }, alone, joined].flatMap((each) => Object.entries(each))) {
    if (value === undefined) continue;
    // An empty prefix is for all objects.
    const given = new Set([conditions[name], value].filter((each) => each !== undefined && each !== ''));
    if (given.size > 1)
      throw codedError('InvalidParameter', `A lifecycle rule has two different conditions for "${name}".`);
    conditions[name] = [...given][0] ?? '';
  }
  const tags = Tag ? [Tag, ...Tags] : Tags;
  return { ...conditions, ...(tags.length && { Tags: tags }) };
}
