/*
 * Collects the introductory help pages into one list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { accountAndBilling } from './accountAndBilling.ts';
import { autoUpdates } from './autoUpdates.ts';
import { installation } from './installation.ts';
import { introduction } from './introduction.ts';
import { legalDocuments } from './legalDocuments.ts';

/**
 * Installation comes before updates and logging out, following a newcomer's path and not the
 * alphabet.
 */
export const gettingStarted: readonly DocsPageText[] = [
  introduction,
  installation,
  autoUpdates,
  accountAndBilling,
  legalDocuments,
];
