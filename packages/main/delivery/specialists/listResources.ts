/*
 * Lists the CloudFront resources that distributions can share, by category. The table pairs each
 * category with a list call and with the label and permission to report when that call fails.
 * listCategory reads all pages of one category and rejects on failure, whereas listResources runs
 * every category and turns failures into entries of the reply.
 */
import type { CloudFront } from '@aws-sdk/client-cloudfront';
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import type {
  SpecialistLists,
  specialistRequests,
  UnavailableResources,
} from '@corvane/bridge/delivery/specialistResources.ts';
import { failureOf } from '../../requests/answer.ts';
import { readPages } from '../cloudfront/readPages.ts';

type Category = keyof SpecialistLists;
/**
 * Derives the page type from the parameter of readPages, so the calls in the table have to return
 * what the paging can read.
 */
type ListPage = (
  cloudFront: CloudFront,
  page: { Marker?: string },
) => ReturnType<Parameters<typeof readPages>[0]>;

/**
 * The order of the entries matters: listResources sorts its failures by it.
 */
const categories: Record<Category, { label: string; action: string; list: ListPage }> = {
  cachePolicies: {
    label: 'Cache policies',
    action: 'cloudfront:ListCachePolicies',
    // Each response wraps its page in a member of another name, so every entry unwraps its own.
    list: async (cloudFront, page) => (await cloudFront.listCachePolicies(page)).CachePolicyList,
  },
  originRequestPolicies: {
    label: 'Origin request policies',
    action: 'cloudfront:ListOriginRequestPolicies',
    list: async (cloudFront, page) =>
      (await cloudFront.listOriginRequestPolicies(page)).OriginRequestPolicyList,
  },
  responseHeadersPolicies: {
    label: 'Response headers policies',
    action: 'cloudfront:ListResponseHeadersPolicies',
    list: async (cloudFront, page) =>
      (await cloudFront.listResponseHeadersPolicies(page)).ResponseHeadersPolicyList,
  },
  realtimeLogConfigs: {
    label: 'Real-time log configurations',
    action: 'cloudfront:ListRealtimeLogConfigs',
    list: async (cloudFront, page) => (await cloudFront.listRealtimeLogConfigs(page)).RealtimeLogConfigs,
  },
  fieldLevelEncryptionConfigs: {
    label: 'Field-level encryption',
    action: 'cloudfront:ListFieldLevelEncryptionConfigs',
    list: async (cloudFront, page) =>
      (await cloudFront.listFieldLevelEncryptionConfigs(page)).FieldLevelEncryptionList,
  },
  continuousDeploymentPolicies: {
    label: 'Continuous deployment policies',
    action: 'cloudfront:ListContinuousDeploymentPolicies',
    list: async (cloudFront, page) =>
      (await cloudFront.listContinuousDeploymentPolicies(page)).ContinuousDeploymentPolicyList,
  },
};

/** Lists one kind of what distributions share. */
export async function listCategory(cloudFront: CloudFront, category: Category): Promise<unknown[]> {
  return await readPages(
    (page) => categories[category].list(cloudFront, page),
    'CloudFront returned a repeated specialist-resource marker',
  );
}

/** Lists each kind for itself: who may not see one still sees the others. */
export async function listResources(
  cloudFront: CloudFront,
): Promise<ReplyOf<typeof specialistRequests.listCloudFrontSpecialistResources>> {
  // Object.keys gives these names in the order they are written in the table, which makes it a
  // stable reference for sorting.
  const names = Object.keys(categories) as Category[];
  const lists: Partial<Record<Category, unknown[]>> = {};
  const unavailable: UnavailableResources[] = [];
  await Promise.all(
    names.map(async (category) => {
      // Caught inside the callback, so that one refusal does not reject Promise.all and lose the
      // other lists.
      try {
        lists[category] = await listCategory(cloudFront, category);
      } catch (error) {
        const { label, action } = categories[category];
        const { error: reason, code } = failureOf(error, 'Unknown CloudFront error');
        unavailable.push({ category, label, action, code, error: reason });
      }
    }),
  );
  // They fail in any order.
  unavailable.sort((one, other) => names.indexOf(one.category) - names.indexOf(other.category));
  // One readable category is enough for success. With five of six refused, the reply holds one
  // list and five entries in unavailable; a category that was read but is empty appears as an
  // empty list instead.
  if (unavailable.length < names.length)
    return { success: true, unavailable, ...(lists as Partial<SpecialistLists>) };
  // All have failed, so the first in table order, cachePolicies, lends its error and code to the
  // whole reply, which keeps the message the same from one run to the next.
  const [first] = unavailable;
  return { success: false, error: first!.error, code: first!.code, unavailable };
}
