import type { PayAsYouGo } from '@corvane/bridge/delivery/plans.ts';

const tb = 1024;

/** What a GB costs to visitors in North America, and how many GB cost that. */
const transferTiers = [
  { gb: 10 * tb, usd: 0.085 },
  { gb: 40 * tb, usd: 0.08 },
  { gb: 100 * tb, usd: 0.06 },
  { gb: 350 * tb, usd: 0.04 },
  { gb: 524 * tb, usd: 0.03 },
  { gb: 4096 * tb, usd: 0.025 },
  { gb: Number.POSITIVE_INFINITY, usd: 0.02 },
];
const usdPerRequest = 0.01 / 10_000;

/** What an account has free every month. */
const free = { gb: tb, requests: 10_000_000 };

export function payAsYouGo(requests: number, transferGb: number): PayAsYouGo {
  const transferUsd = transferCost(transferGb);
  const requestsUsd = requests * usdPerRequest;
  return {
    transferUsd,
    requestsUsd,
    totalUsd: transferUsd + requestsUsd,
    totalWithAlwaysFreeUsd:
      transferCost(Math.max(0, transferGb - free.gb)) + Math.max(0, requests - free.requests) * usdPerRequest,
  };
}

function transferCost(transferGb: number): number {
  let left = transferGb;
  let cost = 0;
  for (const { gb, usd } of transferTiers) {
    const inTier = Math.min(left, gb);
    cost += inTier * usd;
    left -= inTier;
  }
  return cost;
}
