/*
 * Asks Cost Explorer for unblended costs by usage type and turns the replies into cost points with
 * totals. readCosts gathers the result pages, toCostPoint converts each result, and sumOf adds up
 * first the usages of a point, then the points. probeCosts sends one small question and drops the
 * reply, because only its success or failure matters to the caller.
 */
import {
  type CostExplorerClient,
  type DateInterval,
  type Expression,
  GetCostAndUsageCommand,
  type MetricValue,
  type ResultByTime,
} from '@aws-sdk/client-cost-explorer';
import type { BilledCosts, CostPoint, UsageCost } from '@corvane/bridge/cost/costExplorer.ts';
import { collectPages } from '../../async/collectPages.ts';
import { toIsoDate } from './lastMonths.ts';

const day = 86_400_000;
/** Each costs a cent. */
const mostPages = 50;

export const ofS3: Expression = {
  Dimensions: { Key: 'SERVICE', Values: ['Amazon Simple Storage Service'] },
};

/**
 * These fields are spread unchanged into the request; the end of TimePeriod is exclusive.
 */
interface CostQuestion {
  TimePeriod: DateInterval;
  Granularity: 'DAILY' | 'MONTHLY';
  Filter: Expression;
}

/** Reads what was billed in each month or on each day, by kind of use. */
export async function readCosts(client: CostExplorerClient, question: CostQuestion): Promise<BilledCosts> {
  const { items } = await collectPages<ResultByTime>({
    most: mostPages,
    repeated: 'Cost Explorer sends the same page again and again.',
    list: async (NextPageToken) => {
      const page = await client.send(
        new GetCostAndUsageCommand({
          ...question,
          Metrics: ['UnblendedCost'],
          GroupBy: [{ Type: 'DIMENSION', Key: 'USAGE_TYPE' }],
          NextPageToken,
        }),
      );
      // Cost Explorer calls its token NextPageToken, while collectPages looks for NextToken.
      return { items: page.ResultsByTime, NextToken: page.NextPageToken };
    },
  });
  const months = items.map(toCostPoint);
  // Without any result, months is empty, the grand total 0 and the unit 'USD'.
  return { months, grandTotal: sumOf(months.map(({ total }) => total)), unit: months[0]?.unit ?? 'USD' };
}

/** Asks for what yesterday cost, to hear whether Cost Explorer answers at all. */
export async function probeCosts(client: CostExplorerClient, now = new Date()): Promise<void> {
  // The end day itself is not counted: on 2026-12-25 this asks from 2026-12-24 to 2026-12-25,
  // which is the 24th alone.
  const TimePeriod = { Start: toIsoDate(new Date(now.getTime() - day)), End: toIsoDate(now) };
  await client.send(
    new GetCostAndUsageCommand({ TimePeriod, Granularity: 'DAILY', Metrics: ['UnblendedCost'] }),
  );
}

function toCostPoint({ TimePeriod, Groups = [], Total }: ResultByTime): CostPoint {
  let unit = 'USD';
  // Besides converting, this remembers the last unit seen. A usage without a unit takes it over,
  // and so does the point as a whole, so the usages must be mapped before unit is read for the
  // result.
  const toUsage = (usageType: string, { Amount = '0', Unit }: MetricValue = {}): UsageCost => {
    unit = Unit || unit;
    return { usageType, amount: Number(Amount), unit };
  };
  // A result without groups is represented by its Total as one usage, unless that is 0: then the
  // list stays empty.
  const usages = Groups.length
    ? Groups.map(({ Keys, Metrics }) => toUsage(Keys?.[0] ?? 'Unknown', Metrics?.UnblendedCost))
    : [toUsage('Total', Total?.UnblendedCost)].filter(({ amount }) => amount !== 0);
  // Amounts that are no numbers go before sorting and adding, for a single NaN would make the
  // total NaN.
  const byUsageType = usages
    .filter(({ amount }) => !Number.isNaN(amount))
    .sort((one, other) => other.amount - one.amount);
  return {
    period: { start: TimePeriod?.Start ?? '', end: TimePeriod?.End ?? '' },
    total: sumOf(byUsageType.map(({ amount }) => amount)),
    unit,
    byUsageType,
  };
}

const sumOf = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0);
