/*
 * Lists the tools of a bucket that deal with scanning, recovery, encryption and audit evidence.
 * Every target is of the bucket kind and names a tool; the audit entries add a tab. The catalogue
 * test holds both names against its own tables, so a new tool or tab here has to be entered there
 * as well.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * The four tools share one place in the menus, and none writes a path of its own. Risk stays on
 * the entries because time travel is 'production' while the others are 'billable'.
 */
const tools = entriesAt({ scope: 'bucket', path: ['Browse', 'More', 'Bucket'] }, [
  {
    id: 'security-scanner',
    title: 'Security scan',
    target: { kind: 'bucket', tool: 'security-scanner' },
    docs: { pageId: 'security-scanner' },
    keywords: 'scanner secrets personal data pii public exposure findings',
    risk: 'billable',
  },
  {
    id: 'security-time-travel',
    title: 'Time Travel',
    target: { kind: 'bucket', tool: 'time-travel' },
    docs: { pageId: 's3-time-machine' },
    keywords:
      'restore earlier state recover undo undelete deleted lost roll back point in time history ransomware attack backup versions drill',
    risk: 'production',
  },
  {
    id: 'security-encrypted-vault',
    title: 'Encrypted vault',
    target: { kind: 'bucket', tool: 'encrypted-vault' },
    docs: { pageId: 'client-side-encrypted-vaults' },
    keywords: 'password encryption client-side private secret',
    risk: 'billable',
  },
  {
    id: 'security-private-search',
    title: 'Private content search',
    target: { kind: 'bucket', tool: 'private-search' },
    docs: { pageId: 'private-content-search' },
    keywords: 'find text inside files words full-text index',
    risk: 'billable',
  },
]);

/**
 * One tool, three tabs. Of these entries findFeature('aws-audit') gives the first, the trail, and
 * findFeature('aws-audit', 'organization') gives the third.
 */
const audit = entriesAt(
  {
    scope: 'bucket',
    path: ['Browse', 'More', 'Bucket', 'AWS audit evidence'],
  },
  [
    {
      id: 'security-audit-trail',
      title: 'CloudTrail events',
      target: { kind: 'bucket', tool: 'aws-audit', tab: 'trail' },
      docs: { pageId: 'aws-audit-evidence', section: 'CloudTrail Events' },
      keywords: 'who changed log history activity',
    },
    {
      id: 'security-audit-analyzer',
      title: 'Access Analyzer findings',
      target: { kind: 'bucket', tool: 'aws-audit', tab: 'analyzer' },
      docs: { pageId: 'aws-audit-evidence', section: 'Access From Outside' },
      keywords: 'external public sharing exposure',
    },
    {
      id: 'security-audit-organization',
      title: 'Organization & Storage Lens',
      target: { kind: 'bucket', tool: 'aws-audit', tab: 'organization' },
      docs: { pageId: 'aws-audit-evidence', section: 'Organization & Storage Lens' },
      keywords: 'accounts compliance',
    },
  ],
);

/**
 * Keeps the order of both lists, which decides between entries with the same tool.
 */
export const securityEntries = [...tools, ...audit];
