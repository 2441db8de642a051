/*
 * Wraps the folder sync page in a list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { folderSyncOverview } from './folderSyncOverview.ts';

/**
 * Further sync pages would be added to this array.
 */
export const folderSync: readonly DocsPageText[] = [folderSyncOverview];
