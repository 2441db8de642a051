/*
 * Groups the help pages on AI assistants into a list, at present with one entry.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { aiAgentAccess } from './aiAgentAccess.ts';

export const agents: readonly DocsPageText[] = [aiAgentAccess];
