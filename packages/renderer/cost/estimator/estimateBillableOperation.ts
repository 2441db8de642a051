/*
 * Prices one operation. The kind in the request picks a catalogue entry, which supplies the fixed
 * texts, permissions and source, and a rule from the merged table, which computes the cost lines.
 * The Region is normalized first, because both the rate lookup and the rule work with that form. A
 * rule receives undefined rates for a Region that has none and must cope with that itself.
 */
import { billableOperationCatalog, PRICES_CAPTURED_AT, regionalS3Rates } from '../priceList.ts';
import { accessCosts } from './access.ts';
import { analyticsCosts } from './analytics.ts';
import { bucketFeatureCosts } from './bucketFeatures.ts';
import { cloudFrontCosts } from './cloudFront.ts';
import type { BillableOperationEstimate, BillableOperationRequest, CostRules } from './estimate.ts';
import { lambdaCosts } from './lambda.ts';
import { listingCosts } from './listings.ts';
import { localCopyCosts } from './localCopies.ts';
import { readCosts } from './reads.ts';
import { vectorCosts } from './vectors.ts';
import { writeCosts } from './writes.ts';

/**
 * Required makes a kind without a rule a type error here. Were two modules to define the same
 * kind, the later spread would win.
 */
const costRules: Required<CostRules> = {
  ...writeCosts,
  ...readCosts,
  ...listingCosts,
  ...accessCosts,
  ...localCopyCosts,
  ...bucketFeatureCosts,
  ...analyticsCosts,
  ...cloudFrontCosts,
  ...lambdaCosts,
  ...vectorCosts,
};

/** Estimates what an action costs, from the built-in prices alone. Fails for a kind that is not in the catalogue. */
export function estimateBillableOperation(request: BillableOperationRequest): BillableOperationEstimate {
  const operation = billableOperationCatalog.get(request.operation);
  if (!operation) throw new Error(`No costs are known for the operation "${request.operation}".`);
  const { accountWide, needsRates, regionPricing, assumption } = operation;
  // " US-East-1 " becomes "us-east-1" before the lookup.
  const region = (request.region ?? '').trim().toLowerCase();
  const rates = regionalS3Rates.get(region);
  const costs = costRules[request.operation]({ usage: request.usage ?? {}, region, rates });
  // Region pricing turns to unavailable only when the operation needs rates and none were found.
  // The total exists only for account-wide operations, and a line without a maximum adds 0 to it.
  return {
    title: operation.title,
    summary: operation.summary,
    region: region || (accountWide ? 'All Regions' : 'Not selected'),
    regionPricing: needsRates && !rates ? 'unavailable' : regionPricing,
    permissions: request.permissions?.length ? request.permissions : operation.permissions,
    costs,
    ...(accountWide && {
      totalMaximumUsd: costs.reduce((total, { maximumUsd = 0 }) => total + maximumUsd, 0),
    }),
    assumptions: [
      'USD public on-demand prices; taxes, credits, contracts, Free Tier, and month-to-date usage are not applied.',
      'Retries, KMS requests, cross-Region transfer, replication, and downstream services may add charges unless listed.',
      ...(assumption ? [assumption] : []),
    ],
    sourceUrl: operation.sourceUrl,
    sourceLabel: operation.sourceLabel,
    priceCapturedAt: PRICES_CAPTURED_AT,
  };
}
