/*
 * Joins the pages of all parts into the documentation that the window shows and searches. The list
 * of titles and pages is turned into parts with an index, then flattened into one list, once, when
 * the module loads. The order written here decides the order of the parts, of the pages and of
 * search results. The hook for the pages loads this module by a dynamic import, so a static import
 * from code that the window needs at its start would bring all the texts in at once.
 */
import type { DocsPageRecord, DocsPageText, DocsPart } from './docsPage.ts';
import { accessControl } from './pages/access-control/index.ts';
import { advancedFeatures } from './pages/advanced-features/index.ts';
import { agents } from './pages/agents/index.ts';
import { authentication } from './pages/authentication/index.ts';
import { bucketConfiguration } from './pages/bucket-configuration/index.ts';
import { bucketManagement } from './pages/bucket-management/index.ts';
import { cloudFront } from './pages/cloudfront/index.ts';
import { costPreflight } from './pages/cost-preflight/index.ts';
import { developerTools } from './pages/developer-tools/index.ts';
import { folderSync } from './pages/folder-sync/index.ts';
import { gettingStarted } from './pages/getting-started/index.ts';
import { interfacePages } from './pages/interface/index.ts';
import { lambdaIntegration } from './pages/lambda/index.ts';
import { objectManagement } from './pages/object-management/index.ts';
import { objectProperties } from './pages/object-properties/index.ts';
import { performance } from './pages/performance/index.ts';
import { searchAndDiscovery } from './pages/search-and-discovery/index.ts';
import { workbench } from './pages/workbench/index.ts';
import { workspaceModePages } from './pages/workspace-modes/index.ts';

/** The parts in their order, each with its pages. */
const written: readonly [title: string, pages: readonly DocsPageText[]][] = [
  ['Getting Started', gettingStarted],
  ['Authentication', authentication],
  ['Bucket Management', bucketManagement],
  ['Object Management', objectManagement],
  ['Search & Discovery', searchAndDiscovery],
  ['Access Control & Security', accessControl],
  ['Bucket Configuration', bucketConfiguration],
  ['Object Properties', objectProperties],
  ['Developer Tools', developerTools],
  ['CloudFront Integration', cloudFront],
  ['Lambda Integration', lambdaIntegration],
  ['Advanced Features', advancedFeatures],
  ['Folder Sync', folderSync],
  ['UI & Preferences', interfacePages],
  ['Powerhouse Workbench', workbench],
  ['Workspace Modes', workspaceModePages],
  ['Performance & Benchmarks', performance],
  ['Cost & Permission Preflight', costPreflight],
  ['AI Agent Access (MCP)', agents],
];

/**
 * The index is the place in the list, from 0: Authentication is second, so it and its pages get 1.
 * A part put in before it moves it to 2. Each page is copied with its part's title and index, and
 * the written text stays unchanged.
 */
export const docsParts: readonly DocsPart[] = written.map(([title, pages], index) => ({
  title,
  index,
  pages: pages.map((page): DocsPageRecord => ({ ...page, part: title, partIndex: index })),
}));

/** Every page, part after part. */
export const docsPages: readonly DocsPageRecord[] = docsParts.flatMap(({ pages }) => pages);

/**
 * Gives undefined for an unknown or missing id. Were an id used twice, the earlier page would hide
 * the later one, which the registry test rules out.
 */
export const findDocsPage = (id: string | undefined) => docsPages.find((page) => page.id === id);
