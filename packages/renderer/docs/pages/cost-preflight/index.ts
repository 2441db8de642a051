/*
 * Wraps the cost review page in a list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { costPermissionPreflight } from './costPermissionPreflight.ts';

/**
 * One entry, in the same array shape as larger groups.
 */
export const costPreflight: readonly DocsPageText[] = [costPermissionPreflight];
