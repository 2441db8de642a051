import { Skeleton } from '../../ui/index.ts';

/** Stands for the cards while a folder is on its way. */
export function GalleryPlaceholder() {
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(10.5rem,1fr))] gap-3 px-3 pt-9">
      {['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'].map((card) => (
        <div key={card} className="p-1.5">
          <Skeleton className="aspect-4/3 h-auto rounded-md" />
          <Skeleton className="mt-2.5 h-3 w-3/5" />
          <Skeleton className="mt-2 mb-1 h-2.5 w-2/5" />
        </div>
      ))}
    </div>
  );
}
