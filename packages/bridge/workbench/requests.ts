import { guardrailRequests } from './guardrails.ts';
import { knowledgeBaseRequests } from './knowledgeBases.ts';
import { vaultRequests } from './vault.ts';
import { vectorRequests } from './vectors.ts';

export const workbenchRequests = {
  ...guardrailRequests,
  ...vaultRequests,
  ...vectorRequests,
  ...knowledgeBaseRequests,
};
