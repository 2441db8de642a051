export { DocsLayout, DocsMain, DocsNarrowBar, DocsSidebar } from './DocsLayout.tsx';
export type { DocsPageRecord } from './docsPage.ts';
export { useDocsPages } from './useDocsPages.ts';
