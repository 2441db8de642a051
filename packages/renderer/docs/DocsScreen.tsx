/*
 * Keeps the id of the chosen page in state and draws everything from it. The id changes from
 * inside, when a search, the navigation or the page itself calls select, and from outside, when
 * new props run the effect. The props do not hold the state fixed, so what the reader clicks
 * counts until the next request. One navigation element serves both the sidebar and the sheet
 * behind the “Contents” button.
 */
import { BookOpen } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button, Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../ui/index.ts';
import { DocsContents } from './DocsContents.tsx';
import { DocsLayout, DocsMain, DocsNarrowBar, DocsSidebar } from './DocsLayout.tsx';
import { DocsNav } from './DocsNav.tsx';
import { DocsPage } from './DocsPage.tsx';
import { DocsSearch } from './DocsSearch.tsx';
import { docsPages, docsParts, findDocsPage } from './registry.ts';
import { scrollToDeepLinkTarget } from './scrollToDeepLinkTarget.ts';
import { slugify } from './slugify.ts';

interface Props {
  initialPageId?: string | undefined;
  /** A heading of that page. */
  initialSection?: string | undefined;
  /** Another one with each request, also for the same place. */
  request?: number | undefined;
}

/** The documentation: its contents, or one page. */
export function DocsScreen({ initialPageId, initialSection, request }: Props) {
  // Looked up first, so that an unknown id becomes undefined and the contents appear.
  const [pageId, setPageId] = useState(findDocsPage(initialPageId)?.id);
  const [isSheetOpen, setSheetOpen] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same place can be asked for again.
  useEffect(() => {
    // Without a page that exists, the reader stays where they are and is not sent back to the
    // contents.
    if (!findDocsPage(initialPageId)) return;
    setPageId(initialPageId);
    // The page set above has not rendered yet at this point, so after a change of page the heading
    // may not be in the document when this is called.
    if (initialSection) scrollToDeepLinkTarget(`#doc-section-${slugify(initialSection)}`);
  }, [initialPageId, initialSection, request]);

  const select = (id: string) => {
    setPageId(id);
    // The sheet's state lives outside the keyed DocsMain. It would outlast the change of page and
    // cover the new one.
    setSheetOpen(false);
  };
  const page = findDocsPage(pageId);
  const navigation = (
    <>
      <DocsSearch pages={docsPages} onSelectPage={select} />
      <DocsNav parts={docsParts} activePageId={pageId} onSelectPage={select} />
    </>
  );
  // The key gives each page a fresh DocsMain, so what was typed in the narrow bar's search does
  // not carry over. The sidebar stands outside it and keeps its state.
  return (
    <DocsLayout>
      <DocsSidebar aria-label="Documentation navigation">{navigation}</DocsSidebar>
      <DocsMain key={pageId ?? 'contents'}>
        <DocsNarrowBar>
          <Button
            variant="outline"
            size="sm"
            aria-label="Open documentation navigation"
            onClick={() => setSheetOpen(true)}
          >
            <BookOpen aria-hidden />
            Contents
          </Button>
          <DocsSearch pages={docsPages} onSelectPage={select} />
        </DocsNarrowBar>
        <Sheet open={isSheetOpen} onOpenChange={setSheetOpen}>
          <SheetContent side="left" className="overflow-y-auto p-4">
            <SheetHeader>
              <SheetTitle>Documentation</SheetTitle>
              <SheetDescription>Search or browse every documentation topic.</SheetDescription>
            </SheetHeader>
            {navigation}
          </SheetContent>
        </Sheet>
        {page ? (
          <DocsPage
            page={page}
            allPages={docsPages}
            onBack={() => setPageId(undefined)}
            onNavigate={select}
          />
        ) : (
          <DocsContents parts={docsParts} onSelectPage={select} />
        )}
      </DocsMain>
    </DocsLayout>
  );
}
