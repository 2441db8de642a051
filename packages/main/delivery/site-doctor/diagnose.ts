/*
 * Examines a site and turns the result into the report for the window. Four groups of looks each
 * give findings, some with a planned fix. The report lists findings and fixes apart, joined by the
 * fix's ID, and gives each fix a fingerprint that is compared again before it is applied.
 */
import { hash } from 'node:crypto';
import type { SiteDiagnosis } from '@corvane/bridge/delivery/siteDoctor.ts';
import { lookAtClosing } from './lookAtClosing.ts';
import { lookAtDelivery } from './lookAtDelivery.ts';
import { lookAtOrigins } from './lookAtOrigins.ts';
import { lookAtPages } from './lookAtPages.ts';
import type { Look, PlannedFix, Site } from './site.ts';

/** All that was looked at; nothing for a distribution without buckets. */
export function examine(site: Site): Look[] {
  if (!site.origins.length) return [];
  return [lookAtOrigins, lookAtClosing, lookAtPages, lookAtDelivery].flatMap((look) => look(site));
}

/**
 * The window gets only the kinds of a fix's steps; their contents are represented by the
 * fingerprint. The index keeps finding IDs apart within a category.
 */
export function diagnose(site: Site): SiteDiagnosis {
  const looks = examine(site);
  return {
    distributionId: site.id,
    domainName: site.domainName,
    eTag: site.eTag,
    s3OriginCount: site.origins.length,
    findings: looks.map(({ fix, ...finding }, index) => ({
      id: `${finding.category}:${index}`,
      ...finding,
      fixId: fix?.id,
    })),
    fixes: looks.flatMap(({ fix }) =>
      fix
        ? [{ ...fix, fingerprint: fingerprintOf(site, fix), steps: fix.steps.map(({ kind }) => kind) }]
        : [],
    ),
  };
}

/** Another one as soon as anything has changed that a fix replaces. */
export function fingerprintOf({ eTag }: Site, { id, steps }: PlannedFix): string {
  // JSON keeps the order of properties and steps, so equal steps must be built in the same order
  // to give the same hash.
  return hash('sha256', JSON.stringify([eTag, id, steps]));
}
