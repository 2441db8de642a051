/*
 * Runs a whole scan: it builds the ScanRun that the steps share, lets them fill it one after
 * another, and makes the report from it. Buckets are chosen first, then come the account checks,
 * the reading of buckets, the metrics and the analysis, which needs what the others gathered.
 * Steps that only ask AWS are left out once the run is over, while those that record what was
 * missed or work on known evidence still run. An ended sign-in makes takeStop throw, and then
 * there is no report.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import type { MoneyLeaksProgress, MoneyLeaksScanRequest } from '@corvane/bridge/money-leaks/requests.ts';
import {
  DEFAULT_REQUEST_BUDGET,
  MAX_BUCKETS,
  MAX_REQUEST_BUDGET,
  MIN_REQUEST_BUDGET,
  MONEY_LEAKS_DEFAULT_MAX_BUCKETS,
} from '@corvane/bridge/money-leaks/scanLimits.ts';
import { holdClient } from '../../connections/index.ts';
import { numberWithin } from '../../requests/inputs.ts';
import { inThousands } from '../../text/inThousands.ts';
import { collectMetrics } from '../evidence/collectMetrics.ts';
import { createRequestGate, RequestBudget } from '../evidence/requestGate.ts';
import { describeError } from '../evidence/workItem.ts';
import { normalizeDetectionOptions } from '../rules/detectionOptions.ts';
import { PRICE_SOURCE } from '../rules/prices.ts';
import { sortFindings, summarizeFindings } from '../rules/totals.ts';
import { analyze } from './analyze.ts';
import { checkCloudFront } from './checkCloudFront.ts';
import { checkCloudTrail } from './checkCloudTrail.ts';
import { chooseBuckets } from './chooseBuckets.ts';
import type { MoneyLeaksDeps } from './moneyLeaksDeps.ts';
import { readBuckets } from './readBuckets.ts';
import { bucketsToRead, isOver, type ScanRun, takeStop } from './scanRun.ts';

interface Scan {
  scanId: string;
  halt: AbortSignal;
  onProgress: (progress: MoneyLeaksProgress) => void;
}

/**
 * Looks for what costs money for nothing, in some buckets or in the whole account, and changes nothing. A halt or a used up
 * budget ends the requests to AWS: the report then tells what was found until then, and what is missing.
 */
export async function runMoneyLeaksScan(
  deps: MoneyLeaksDeps,
  request: Omit<MoneyLeaksScanRequest, 'confirm'>,
  { scanId, halt, onProgress }: Scan,
): Promise<MoneyLeaksReport> {
  // The budget and the bucket limit come from a request, so finite first turns NaN, Infinity and
  // text into undefined; the default goes along as the second argument.
  const clampedBudget = numberWithin(MIN_REQUEST_BUDGET, MAX_REQUEST_BUDGET, Math.floor);
  const budget = new RequestBudget(clampedBudget(finite(request.requestBudget), DEFAULT_REQUEST_BUDGET));
  const maxBuckets = numberWithin(
    1,
    MAX_BUCKETS,
    Math.floor,
  )(finite(request.maxBuckets), MONEY_LEAKS_DEFAULT_MAX_BUCKETS);
  const client = holdClient(deps);
  const gate = createRequestGate(budget, halt, client);
  const wanted = request.buckets ?? [];
  // Both counters are read by tell at each call, so progress shows 0 of 0 until the buckets are
  // chosen.
  let bucketsTotal = 0;
  let bucketsDone = 0;
  const run: ScanRun = {
    deps,
    scope: wanted.length ? 'buckets' : 'account',
    options: normalizeDetectionOptions(request.options),
    nowMs: Date.now(),
    fallbackRegion: deps.clients.getCurrentRegion() ?? 'us-east-1',
    halt,
    budget,
    gate,
    s3: gate('s3', client),
    cancelled: false,
    accountChecks: [],
    items: [],
    logSources: new Map(),
    originBuckets: new Set(),
    tell: (phase, currentBucket) =>
      onProgress({
        scanId,
        phase,
        bucketsDone,
        bucketsTotal,
        requestsUsed: budget.used,
        requestBudget: budget.limit,
        ...(currentBucket && { currentBucket }),
      }),
  };

  run.tell('listing');
  await chooseBuckets(run, wanted, maxBuckets);
  // A halt during the listing leaves no items, and the scan ends here. A halt while Regions are
  // looked up leaves some, so the run goes on and readBuckets marks them as skipped.
  if (run.cancelled && !run.items.length) return reportOf(run, scanId, []);
  bucketsTotal = bucketsToRead(run).length;
  if (!isOver(run)) {
    run.tell('account');
    await checkCloudFront(run);
    // Only a cancellation is tested: after a used-up budget CloudTrail still gets its own entry in
    // accountChecks.
    if (!run.cancelled) await checkCloudTrail(run);
  }
  // Called even when the run is over, because it is what marks the remaining buckets as skipped
  // and gives the reason.
  await readBuckets(run, () => {
    bucketsDone += 1;
  });
  if (!isOver(run)) {
    run.tell('metrics');
    await readMetrics(run);
  }
  run.tell('analyzing');
  // Works after a stop too, on the buckets that were not skipped, including those read in part.
  const findings = sortFindings(await analyze(run));
  if (budget.exhausted)
    run.accountChecks.push({
      name: 'Request budget',
      status: 'unavailable',
      detail: `Stopped after ${inThousands(budget.used)} requests; increase the budget and re-run for complete results.`,
    });
  run.tell('done');
  return reportOf(run, scanId, findings);
}

const finite = (value: unknown) => (Number.isFinite(value) ? value : undefined);

function reportOf(
  { budget, ...run }: ScanRun,
  scanId: string,
  findings: MoneyLeakFinding[],
): MoneyLeaksReport {
  // The time is that of the start of the scan, as nowMs was taken when the run was made. The list
  // of buckets includes the skipped ones, and byService is copied so that the report does not
  // share the budget's own counters.
  return {
    scanId,
    generatedAt: new Date(run.nowMs).toISOString(),
    profileLabel: run.deps.clients.getProfileName(),
    scope: run.scope,
    options: run.options,
    cancelled: run.cancelled,
    budget: {
      requestBudget: budget.limit,
      requestsUsed: budget.used,
      byService: { ...budget.byService },
      exhausted: budget.exhausted,
    },
    buckets: run.items.map(({ status }) => status),
    accountChecks: run.accountChecks,
    findings,
    totals: summarizeFindings(findings),
    priceSource: PRICE_SOURCE,
  };
}

/**
 * Missing metrics cost an entry in accountChecks, not the scan. After a stop no entry is made
 * here: the caller adds one for a used-up budget, and the report has a flag for a cancellation.
 */
async function readMetrics(run: ScanRun): Promise<void> {
  const { gate, deps, nowMs } = run;
  const cloudWatchOf = async (region: string) => {
    // Awaited before the gate is made, since the gate is given a function that returns the client
    // at once.
    const client = await deps.clients.getCloudWatchClient(region);
    return gate('cloudwatch', () => client);
  };
  try {
    await collectMetrics(bucketsToRead(run), cloudWatchOf, nowMs);
  } catch (error) {
    if (takeStop(run, error)) return;
    run.accountChecks.push({
      name: 'CloudWatch',
      status: 'unavailable',
      detail: describeError(error, 'cloudwatch:GetMetricData'),
    });
  }
}
