import type { EmbeddingModelId } from '@corvane/bridge/workbench/embeddingModels.ts';
import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../../../web-storage/deviceStorage.ts';

interface IndexModels {
  /** The models that the user has picked, by the ARNs of the indexes. */
  models: Readonly<Record<string, EmbeddingModelId>>;
  pick(indexArn: string, model: EmbeddingModelId): void;
}

/** With which model each index was filled, as far as only the user knows it. Kept on this device. */
export const indexModelsStore = createStore<IndexModels>()(
  persist(
    (set, get) => ({
      models: {},
      pick: (indexArn, model) => set({ models: { ...get().models, [indexArn]: model } }),
    }),
    {
      name: 'mirelo:vector-index-models',
      storage: deviceStorage(),
      partialize: ({ models }) => ({ models }),
    },
  ),
);
