import type { DocsPageRecord, DocsPageText, DocsPart } from './docsPage.ts';
import { accessControl } from './pages/access-control/index.ts';
import { authentication } from './pages/authentication/index.ts';
import { bucketManagement } from './pages/bucket-management/index.ts';
import { gettingStarted } from './pages/getting-started/index.ts';
import { objectManagement } from './pages/object-management/index.ts';
import { searchAndDiscovery } from './pages/search-and-discovery/index.ts';

/** The parts in their order, each with its pages. */
const written: readonly [title: string, pages: readonly DocsPageText[]][] = [
  ['Getting Started', gettingStarted],
  ['Authentication', authentication],
  ['Bucket Management', bucketManagement],
  ['Object Management', objectManagement],
  ['Search & Discovery', searchAndDiscovery],
  ['Access Control & Security', accessControl],
  ['Bucket Configuration', []],
  ['Object Properties', []],
  ['Developer Tools', []],
  ['CloudFront Integration', []],
  ['Lambda Integration', []],
  ['Advanced Features', []],
  ['Folder Sync', []],
  ['UI & Preferences', []],
  ['Powerhouse Workbench', []],
  ['Workspace Modes', []],
  ['Performance & Benchmarks', []],
  ['Cost & Permission Preflight', []],
  ['AI Agent Access (MCP)', []],
];

export const docsParts: readonly DocsPart[] = written.map(([title, pages], index) => ({
  title,
  index,
  pages: pages.map((page): DocsPageRecord => ({ ...page, part: title, partIndex: index })),
}));

/** Every page, part after part. */
export const docsPages: readonly DocsPageRecord[] = docsParts.flatMap(({ pages }) => pages);

export const findDocsPage = (id: string | undefined) => docsPages.find((page) => page.id === id);
