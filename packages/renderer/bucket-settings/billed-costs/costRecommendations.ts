export interface CostRecommendation {
  id: string;
  title: string;
  action: string;
  reason: string;
  /** What this kind of use will have cost at the end of the month. */
  monthlyCostAtRisk: number;
}

/** What to look at, by a word in the name of what was billed. The first that fits counts. */
const advice = [
  {
    pattern: /timedstorage|storage|bytehour/i,
    kind: 'storage',
    title: 'Review storage lifecycle',
    action:
      'Inspect noncurrent versions, incomplete multipart uploads, and objects eligible for a colder storage class.',
    reason: 'is a leading current-month cost driver.',
  },
  {
    pattern: /requests|request-tier|api/i,
    kind: 'requests',
    title: 'Reduce repeated S3 requests',
    action:
      'Use the Local Index/Inventory for large-bucket discovery and batch operations instead of repeated object-by-object calls.',
    reason: 'represents material request spend.',
  },
  {
    pattern: /data.?transfer|bandwidth|bytesout/i,
    kind: 'transfer',
    title: 'Review data-transfer path',
    action:
      'Check cross-Region traffic, CloudFront cache efficiency, download destinations, and replication scope.',
    reason: 'indicates transfer-related spend.',
  },
  {
    pattern: /retrieval|earlydelete|restore/i,
    kind: 'retrieval',
    title: 'Check lifecycle churn',
    action:
      'Find objects transitioning too early or being restored repeatedly; compare retrieval frequency with the selected storage class.',
    reason: 'indicates retrieval or minimum-duration charges.',
  },
];

/** What to do about a kind of use that costs much; nothing where there is no advice. */
export function recommendationForUsageType(
  usageType: string,
  monthlyCostAtRisk: number,
): CostRecommendation | undefined {
  const found = advice.find(({ pattern }) => pattern.test(usageType));
  if (!found) return undefined;
  const { kind, title, action, reason } = found;
  return { id: `${kind}:${usageType}`, title, action, reason: `${usageType} ${reason}`, monthlyCostAtRisk };
}
