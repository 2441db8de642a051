import { type EmbeddingModelId, isEmbeddingModel } from '@corvane/bridge/workbench/embeddingModels.ts';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { useStore } from 'zustand';
import { dataOf } from '../../../../requests/index.ts';
import { useIndexUsers } from '../../knowledge-bases/useKnowledgeBases.ts';
import { indexModelsStore } from './indexModels.ts';

/** With which model an index was filled: its knowledge base tells it, or else the user has to. */
export function useIndexModel(index: IndexAddress, indexArn: string) {
  const users = useIndexUsers(index);
  const { models, pick } = useStore(indexModelsStore);
  const picked = models[indexArn];
  const user = dataOf(users)?.find(({ embeddingModelArn }) => embeddingModelArn);
  // What comes before is where the model is, such as "arn:aws:bedrock:us-east-1::foundation-model/".
  const told = user?.embeddingModelArn?.replace(/^.*\//, '');
  return {
    isPending: users.isPending,
    /** The knowledge base that tells the model. */
    user,
    /** Its word for a model that cannot be asked here. */
    unknown: told && !isEmbeddingModel(told) ? told : undefined,
    model: told ? (isEmbeddingModel(told) ? told : undefined) : isEmbeddingModel(picked) ? picked : undefined,
    pick: (model: EmbeddingModelId) => pick(indexArn, model),
  };
}
