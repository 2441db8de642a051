/*
 * Finds pages by one phrase, without regard to capitals, and keeps their order.
 */
import type { DocsPageRecord } from './docsPage.ts';

/** The pages in which a text stands, in their order. */
export function searchDocsPages(
  pages: readonly DocsPageRecord[],
  query: string,
  limit = 10,
): DocsPageRecord[] {
  const wanted = query.trim().toLowerCase();
  // Every text contains an empty one, so a blank query would otherwise give the first ten pages.
  if (!wanted) return [];
  return pages
    .filter((page) => textsOf(page).some((text) => text.toLowerCase().includes(wanted)))
    .slice(0, Math.max(0, limit));
}

function textsOf({ title, part, sections }: DocsPageRecord): string[] {
  return [
    title,
    part,
    ...sections.flatMap(({ heading, content, steps = [], tips = [] }) => [
      heading,
      content,
      ...steps,
      ...tips,
    ]),
  ];
}
