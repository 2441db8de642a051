import { useMemo } from 'react';
import type { ObjectListItem } from '../../window/index.ts';
import type { ThumbnailLoader } from './thumbnailLoader.ts';
import { thumbnailLoadPolicy } from './thumbnailPolicy.ts';

export type ThumbnailsInSight = ReturnType<typeof useThumbnailsInSight>;

/** Loads the thumbnails of the cards that are in sight, and only those. */
export function useThumbnailsInSight(loader: ThumbnailLoader) {
  return useMemo(() => {
    const cards = new WeakMap<Element, { id: string; item: ObjectListItem }>();
    /** The thumbnails that the user wants, whatever the budget. */
    const clicked = new Set<string>();
    const request = (id: string, { size, storageClass }: ObjectListItem) =>
      loader.request(id, { auto: !clicked.has(id), expectedBytes: size, storageClass });

    const observer = new IntersectionObserver((entries) => {
      for (const { target, isIntersecting } of entries) {
        const { id, item } = cards.get(target)!;
        if (!isIntersecting) loader.cancel(id);
        else if (clicked.has(id) || thumbnailLoadPolicy(item) === 'auto') request(id, item);
      }
    });
    return {
      /** Watches a card until the returned function is called. */
      observe(card: Element, id: string, item: ObjectListItem): () => void {
        cards.set(card, { id, item });
        observer.observe(card);
        return () => {
          observer.unobserve(card);
          loader.cancel(id);
        };
      },
      /** The user asks for this thumbnail. */
      load(id: string, item: ObjectListItem): void {
        clicked.add(id);
        request(id, item);
      },
    };
  }, [loader]);
}
