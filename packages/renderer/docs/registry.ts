import type { DocsPageRecord, DocsPageText, DocsPart } from './docsPage.ts';
import { gettingStarted } from './pages/getting-started/index.ts';

/** The parts in their order, each with its pages. */
const written: readonly [title: string, pages: readonly DocsPageText[]][] = [
  ['Getting Started', gettingStarted],
  ['Authentication', []],
  ['Bucket Management', []],
  ['Object Management', []],
  ['Search & Discovery', []],
  ['Access Control & Security', []],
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
