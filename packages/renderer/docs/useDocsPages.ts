import { useEffect, useState } from 'react';
import type { DocsPageRecord } from './docsPage.ts';

/** All pages of the documentation, once they are loaded: they are too much for the start of the window. */
export function useDocsPages(): readonly DocsPageRecord[] {
  const [pages, setPages] = useState<readonly DocsPageRecord[]>([]);
  useEffect(() => {
    import('./registry.ts').then(
      ({ docsPages }) => setPages(docsPages),
      () => {},
    );
  }, []);
  return pages;
}
