/*
 * Lists the top-level places of the window: the workspace modes, the documentation and the legal
 * texts. The targets are of three kinds, and none has a tool, action or tab, so findFeature
 * reaches these entries by id, such as 'workspace-home'.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * The shared path is the sidebar; CloudFront, the documentation and the legal texts are opened
 * from elsewhere and write their own. The Operate entry names only the mode, with no view or
 * section, unlike the entries of the Operate group.
 */
export const workspaceEntries = entriesAt({ scope: 'global', path: ['Sidebar'] }, [
  {
    id: 'workspace-home',
    title: 'Home',
    target: { kind: 'workspace', mode: 'home' },
    docs: { pageId: 'workspace-modes', section: 'Home' },
    keywords: 'start page command center capabilities directory quick actions dashboard',
  },
  {
    id: 'workspace-browse',
    title: 'Browse',
    target: { kind: 'workspace', mode: 'browse' },
    docs: { pageId: 'workspace-modes', section: 'Browse' },
    keywords: 'files objects folders buckets explorer',
  },
  {
    id: 'workspace-operate',
    title: 'Operate',
    target: { kind: 'workspace', mode: 'operate' },
    docs: { pageId: 'workspace-modes', section: 'Operate' },
    keywords: 'safety recovery cost delivery jobs administration',
  },
  {
    id: 'workspace-build',
    title: 'Build',
    target: { kind: 'workspace', mode: 'build' },
    docs: { pageId: 'workspace-modes', section: 'Build' },
    keywords: 'powerhouse workbench data ai publishing event workflows',
  },
  {
    id: 'workspace-cloudfront',
    title: 'CloudFront',
    path: ['Home', 'Quick actions'],
    target: { kind: 'workspace', mode: 'cloudfront' },
    docs: { pageId: 'viewing-distributions' },
    keywords: 'cdn distributions edge cache delivery',
  },
  {
    id: 'workspace-docs',
    title: 'Documentation',
    path: ['Profile menu'],
    target: { kind: 'docs' },
    docs: { pageId: 'introduction' },
    keywords: 'docs help manual guide handbook how to',
  },
  {
    id: 'workspace-legal',
    title: 'Legal',
    path: ['Profile menu'],
    target: { kind: 'legal', docId: 'terms' },
    docs: { pageId: 'legal-documents' },
    keywords: 'terms privacy license agreement eula',
  },
]);
