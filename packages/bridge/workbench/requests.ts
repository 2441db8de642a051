/*
 * Merges the request groups into one object; if two groups shared a key, the later spread would
 * silently win.
 */
import { auditRequests } from './audit.ts';
import { guardrailRequests } from './guardrails.ts';
import { knowledgeBaseRequests } from './knowledgeBases.ts';
import { undoRequests } from './undo.ts';
import { vectorRequests } from './vectors.ts';

export const workbenchRequests = {
  ...auditRequests,
  ...guardrailRequests,
  ...undoRequests,
  ...vectorRequests,
  ...knowledgeBaseRequests,
};
