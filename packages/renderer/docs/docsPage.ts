/** A part of a page, under a heading of its own. All texts are plain. */
export interface DocsSection {
  /** Differs from the others of its page. Commands link to it by this name. */
  heading: string;
  content: string;
  /** What to do, one after the other. */
  steps?: readonly string[];
  tips?: readonly string[];
}

/** A page as it is written, in a file of its own. */
export interface DocsPageText {
  /** By which everything else refers to it. */
  id: string;
  title: string;
  sections: readonly DocsSection[];
  relatedPages: readonly string[];
}

/** A page with its place among the others. */
export interface DocsPageRecord extends DocsPageText {
  part: string;
  partIndex: number;
}

/** A chapter of the documentation. */
export interface DocsPart {
  title: string;
  index: number;
  pages: readonly DocsPageRecord[];
}
