/*
 * Gathers the four pages on object properties into one read-only list, in an order set by hand.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { glacierRestore } from './glacierRestore.ts';
import { objectMetadata } from './objectMetadata.ts';
import { objectTagging } from './objectTagging.ts';
import { storageClass } from './storageClass.ts';

/**
 * An imported page joins the list only by being named here.
 */
export const objectProperties: readonly DocsPageText[] = [
  objectMetadata,
  objectTagging,
  storageClass,
  glacierRestore,
];
