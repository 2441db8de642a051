/*
 * Projects the current month's spend to its end and measures it against the median of earlier
 * months. The points are filtered and sorted first, then split into the current month and its
 * history. The largest kinds of use of the current month become drivers, and advice is drawn from
 * those. Dates are taken in UTC throughout.
 */
import type { CostPoint, UsageCost } from '@corvane/bridge/cost/costExplorer.ts';
import { type CostRecommendation, recommendationForUsageType } from './costRecommendations.ts';

/** How many completed months are looked at, how many kinds of use are named, and how many are explained. */
const [mostMonths, mostDrivers, mostRecommendations] = [5, 5, 4];
/** Below this part of the bill, a kind of use is not worth a look. */
const leastShare = 0.1;

export interface CostAutopilot {
  currentSpend: number;
  /** What the month will have cost at its end, if it goes on like this. */
  forecast: number;
  /** What a month usually costs. */
  baseline: number;
  /**
   * Undefined when the baseline is 0, as there is nothing to compare with; negative when the
   * forecast is lower.
   */
  changePercent?: number | undefined;
  severity: 'normal' | 'watch' | 'high' | 'new-spend';
  /**
   * Counts today as a whole day, so it is at least 1 and can be divided by.
   */
  elapsedDays: number;
  daysInMonth: number;
  confidence: 'low' | 'medium' | 'high';
  /**
   * Largest first. A share is a fraction from 0 to 1 of all positive amounts, not just of those
   * listed.
   */
  drivers: { usageType: string; amount: number; share: number }[];
  recommendations: CostRecommendation[];
}

/** Foretells what this month will cost, and says what is unusual about it. */
export function computeCostAutopilot(points: readonly CostPoint[], now = new Date()): CostAutopilot {
  // Dates in this form sort by time when compared as text, which taking the latest months below
  // relies on.
  const known = points
    .filter(({ total, period }) => total >= 0 && /^\d{4}-\d{2}-\d{2}$/.test(period.start))
    .toSorted((one, other) => (one.period.start < other.period.start ? -1 : 1));
  const month = now.toISOString().slice(0, 7);
  const current = known.find(({ period }) => period.start.startsWith(month));
  const history = known.filter(({ period }) => !period.start.startsWith(month)).slice(-mostMonths);
  const elapsedDays = now.getUTCDate();
  // Day 0 of the next month is the last day of this one: 30 in June.
  const daysInMonth = new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + 1, 0)).getUTCDate();
  const currentSpend = current?.total ?? 0;
  // 100 after 10 of 30 days gives 300. The maximum keeps it from falling below what is already
  // billed.
  const forecast = Math.max(currentSpend, (currentSpend / elapsedDays) * daysInMonth);
  const baseline = medianOf(history.map(({ total }) => total));
  const changePercent = baseline > 0 ? ((forecast - baseline) / baseline) * 100 : undefined;
  const drivers = driversOf(current?.byUsageType ?? []);
  return {
    currentSpend,
    forecast,
    baseline,
    changePercent,
    severity: baseline === 0 && forecast > 0 ? 'new-spend' : severityOf(changePercent ?? 0),
    elapsedDays,
    daysInMonth,
    confidence: elapsedDays < 4 ? 'low' : elapsedDays < 10 ? 'medium' : 'high',
    drivers,
    recommendations: recommend(drivers, currentSpend > 0 ? forecast / currentSpend : 1),
  };
}

/**
 * Three numbers slice from 1 to 2, the middle one; four slice from 1 to 3, and the two are
 * averaged. An empty list gives 0.
 */
export function medianOf(numbers: readonly number[]): number {
  const sorted = numbers.toSorted((one, other) => one - other);
  const middle = sorted.length / 2;
  const around = sorted.slice(Math.ceil(middle) - 1, Math.floor(middle) + 1);
  return around.length ? around.reduce((sum, each) => sum + each, 0) / around.length : 0;
}

function severityOf(changePercent: number): CostAutopilot['severity'] {
  if (changePercent >= 50) return 'high';
  return changePercent >= 20 ? 'watch' : 'normal';
}

function driversOf(usages: readonly UsageCost[]): CostAutopilot['drivers'] {
  const billed = usages.filter(({ amount }) => amount > 0);
  // Summed before the list is cut, so the shares shown may add up to less than 1.
  const sum = billed.reduce((total, { amount }) => total + amount, 0);
  return billed
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, mostDrivers)
    .map(({ usageType, amount }) => ({ usageType, amount, share: amount / sum }));
}

function recommend(drivers: CostAutopilot['drivers'], growth: number): CostRecommendation[] {
  const found = new Map<string, CostRecommendation>();
  for (const { usageType, amount, share } of drivers) {
    const advice = share >= leastShare && recommendationForUsageType(usageType, amount * growth);
    // Drivers come largest first, so of several with the same title the costliest stays.
    if (advice && !found.has(advice.title)) found.set(advice.title, advice);
  }
  return [...found.values()].slice(0, mostRecommendations);
}
