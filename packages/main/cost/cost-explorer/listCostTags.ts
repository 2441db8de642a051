/*
 * Gathers the keys of all active cost allocation tags page by page. If there are none, one more
 * request looks for inactive tags to suggest. A failure of the first listing reaches the caller,
 * but the second is only a hint, so its failure counts as an empty list.
 */
import {
  type CostAllocationTag,
  type CostExplorerClient,
  ListCostAllocationTagsCommand,
} from '@aws-sdk/client-cost-explorer';
import { collectPages } from '../../async/collectPages.ts';

/**
 * inactiveTags is present only if no tag is active and at least one inactive tag was found.
 */
interface CostTags {
  activeTags: string[];
  hasNameTag: boolean;
  inactiveTags?: string[];
}

/** Lists the tags by which AWS splits its bills; where there are none, some that could be activated. */
export async function listCostTags(client: CostExplorerClient): Promise<CostTags> {
  const { items } = await collectPages<CostAllocationTag>({
    repeated: 'Cost Explorer sends the same page of tags again and again.',
    list: async (NextToken) => {
      const page = await client.send(new ListCostAllocationTagsCommand({ Status: 'Active', NextToken }));
      return { items: page.CostAllocationTags, NextToken: page.NextToken };
    },
  });
  const activeTags = keysOf(items);
  const inactiveTags = activeTags.length ? [] : await listInactive(client).catch(() => []);
  // An empty list has the length 0, and spreading 0 adds no key.
  return {
    activeTags,
    hasNameTag: activeTags.includes('Name'),
    ...(inactiveTags.length && { inactiveTags }),
  };
}

async function listInactive(client: CostExplorerClient): Promise<string[]> {
  // Suggestions need not be complete, so one page of at most 50 is read and its token ignored.
  const list = new ListCostAllocationTagsCommand({ Status: 'Inactive', Type: 'UserDefined', MaxResults: 50 });
  const { CostAllocationTags = [] } = await client.send(list);
  return keysOf(
    CostAllocationTags.filter(({ Type, TagKey }) => Type !== 'AWSGenerated' && !TagKey?.startsWith('aws:')),
  );
}

/**
 * flatMap drops tags whose key is missing or empty, since an empty array adds nothing.
 */
const keysOf = (tags: CostAllocationTag[]) => tags.flatMap(({ TagKey }) => TagKey || []);
