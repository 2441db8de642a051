/*
 * Gathers the pages of this part, in order, for the registry.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { workspaceModes } from './workspaceModes.ts';

export const workspaceModePages: readonly DocsPageText[] = [workspaceModes];
