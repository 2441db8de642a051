/*
 * Describes the CloudFront features in two groups: those that concern the page as a whole and
 * those that work on one distribution. The first group gives each entry its own target. The second
 * shares a target that opens the 'cloudfront' workspace and an afterHint telling the user to go on
 * from the row's Manage menu, since that target names no distribution. Entries there may still
 * bring a target of their own, which replaces the shared one.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * The shared fields hold no target, so the type requires one on each entry; here it is kind
 * 'cloudfront' with a different action each time.
 */
const page = entriesAt({ scope: 'global', path: ['CloudFront'] }, [
  {
    id: 'cloudfront-create-distribution',
    title: 'Create distribution',
    target: { kind: 'cloudfront', action: 'create-distribution' },
    docs: { pageId: 'creating-distribution' },
    keywords: 'new cdn origin https domain',
    risk: 'billable',
  },
  {
    id: 'cloudfront-oac',
    title: 'Origin Access Controls',
    target: { kind: 'cloudfront', action: 'origin-access-controls' },
    docs: { pageId: 'viewing-distributions', section: 'Origin Access Controls' },
    keywords: 'oac oai private bucket cdn',
    risk: 'production',
  },
  {
    id: 'cloudfront-refresh',
    title: 'Refresh distributions',
    target: { kind: 'cloudfront', action: 'refresh' },
    docs: { pageId: 'viewing-distributions', section: 'Distribution List' },
    keywords: 'reload update cdn list',
  },
]);

/** These work on one distribution, which the user picks first. */
const distribution = entriesAt(
  {
    scope: 'global',
    path: ['CloudFront', 'Manage'],
    target: { kind: 'workspace', mode: 'cloudfront' },
    afterHint: "Open the Manage menu on the distribution's row to continue.",
  },
  [
    {
      id: 'cloudfront-invalidate',
      title: 'Invalidate cache',
      docs: { pageId: 'managing-distributions', section: 'Cache Invalidation' },
      keywords: 'purge clear refresh stale cdn invalidation',
      risk: 'billable',
    },
    {
      id: 'cloudfront-toggle',
      title: 'Enable or disable distribution',
      docs: { pageId: 'managing-distributions', section: 'Available Actions' },
      keywords: 'turn on off stop start cdn',
      risk: 'production',
    },
    {
      id: 'cloudfront-configuration',
      title: 'Distribution configuration & history',
      docs: { pageId: 'managing-distributions', section: 'Configuration & History' },
      keywords: 'edit settings behaviors origins cdn',
      risk: 'production',
    },
    {
      id: 'cloudfront-specialist',
      title: 'Specialist distribution controls',
      target: { kind: 'cloudfront', action: 'specialist-controls' },
      docs: { pageId: 'managing-distributions', section: 'Specialist Controls' },
      keywords: 'policies functions key groups staging continuous deployment cdn',
      risk: 'production',
    },
    {
      id: 'cloudfront-delete',
      title: 'Delete distribution',
      docs: { pageId: 'managing-distributions', section: 'Available Actions' },
      keywords: 'remove destroy cdn',
      risk: 'destructive',
    },
    {
      id: 'cloudfront-site-doctor',
      title: 'S3 site doctor',
      target: { kind: 'cloudfront', action: 'site-doctor' },
      docs: { pageId: 'managing-distributions', section: 'S3 Site Doctor' },
      keywords: '403 access denied website broken diagnose fix cdn',
      risk: 'production',
    },
    {
      id: 'cloudfront-plan-advisor',
      title: 'Flat-rate plan advisor',
      target: { kind: 'cloudfront', action: 'plan-advisor' },
      docs: { pageId: 'managing-distributions', section: 'Flat-Rate Plan Advisor' },
      keywords: 'price cost cheaper traffic cdn',
    },
  ],
);

/**
 * Joins 3 + 7 = 10 entries. In the second group, invalidating, toggling, configuring and deleting
 * use the shared workspace target. The specialist controls, site doctor and plan advisor name
 * their own action, yet still inherit the afterHint, because overriding one key leaves the rest of
 * the shared fields in place. An entry whose hint should read differently has to set afterHint
 * itself.
 */
export const cloudFrontEntries = [...page, ...distribution];
