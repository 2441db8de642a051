/*
 * Lists the catalog entries that lead to a bucket's access settings, once through the sidebar's
 * dialog and once through the Inspector. Each group gives `entriesAt` its common fields and then
 * its entries, and the two results are joined into one exported list. The targets are plain data:
 * they name an action and mostly a tab, and whatever opens them has to know the same strings.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * Scope, path and risk are stated once for the group. The IAM policy generator gives its own
 * `risk: 'safe'` beside the group's `production`. The targets share the action `access-control`,
 * which the area tables place under `security`, so these entries are shown or hidden together with
 * that use case; they differ only by `tab`.
 */
const dialog = entriesAt(
  { scope: 'bucket', path: ['Sidebar', 'Bucket actions', 'Access Control'], risk: 'production' },
  [
    {
      id: 'access-control-acl',
      title: 'Access Control List (ACL)',
      target: { kind: 'sidebar', action: 'access-control', tab: 'acl' },
      docs: { pageId: 'bucket-acl' },
      keywords: 'permissions access control list grants public private owner',
    },
    {
      id: 'access-control-bucket-policy',
      title: 'Bucket policy',
      target: { kind: 'sidebar', action: 'access-control', tab: 'bucket-policy' },
      docs: { pageId: 'bucket-policy' },
      keywords: 'permissions json allow deny principal statement',
    },
    {
      id: 'access-control-iam-policy',
      title: 'IAM policy generator',
      target: { kind: 'sidebar', action: 'access-control', tab: 'iam-policy' },
      docs: { pageId: 'iam-policy-generator' },
      keywords: 'permissions user role template create least privilege',
      risk: 'safe',
    },
    {
      id: 'access-control-public-access-block',
      title: 'Block Public Access',
      target: { kind: 'sidebar', action: 'access-control', tab: 'public-access-block' },
      docs: { pageId: 'public-access-block' },
      keywords: 'permissions private secure exposure pab',
    },
    {
      id: 'access-control-cors',
      title: 'CORS rules',
      target: { kind: 'sidebar', action: 'access-control', tab: 'cors' },
      docs: { pageId: 'cors-config' },
      keywords: 'cross-origin resource sharing browser headers website',
    },
  ],
);

/**
 * The tab ids here are not those of the dialog: the policy is `policy` instead of `bucket-policy`,
 * and Block Public Access is `pab` instead of `public-access-block`, so a target cannot be copied
 * from one group to the other. The first entry has no tab because it moves on from the current
 * one. Scope `global` means that these entries are offered without a selected bucket. In the
 * shortcut, the doubled backslash stands for a single one.
 */
const inspector = entriesAt({ scope: 'global', path: ['Browse', 'Inspector'] }, [
  {
    id: 'inspector-cycle-permissions',
    title: 'Next access tab in the Inspector',
    target: { kind: 'inspector', action: 'cycle-permissions' },
    docs: { pageId: 'split-pane-inspector', section: 'Permissions Panel' },
    keywords: 'permissions cycle switch acl policy public cors',
    shortcut: '⌘⇧\\',
  },
  {
    id: 'inspector-permissions-acl',
    title: 'ACL in the Inspector',
    target: { kind: 'inspector', action: 'permissions-tab', tab: 'acl' },
    docs: { pageId: 'split-pane-inspector', section: 'Permissions Panel' },
    keywords: 'permissions access control list grants side by side',
  },
  {
    id: 'inspector-permissions-policy',
    title: 'Bucket policy in the Inspector',
    target: { kind: 'inspector', action: 'permissions-tab', tab: 'policy' },
    docs: { pageId: 'split-pane-inspector', section: 'Policy Editor Workspace' },
    keywords: 'permissions editor json history side by side',
  },
  {
    id: 'inspector-permissions-pab',
    title: 'Block Public Access in the Inspector',
    target: { kind: 'inspector', action: 'permissions-tab', tab: 'pab' },
    docs: { pageId: 'split-pane-inspector', section: 'Permissions Panel' },
    keywords: 'permissions private exposure side by side',
  },
  {
    id: 'inspector-permissions-cors',
    title: 'CORS in the Inspector',
    target: { kind: 'inspector', action: 'permissions-tab', tab: 'cors' },
    docs: { pageId: 'split-pane-inspector', section: 'Permissions Panel' },
    keywords: 'permissions cross-origin resource sharing side by side',
  },
]);

/**
 * Puts the dialog's entries before the Inspector's.
 */
export const accessControlEntries = [...dialog, ...inspector];
