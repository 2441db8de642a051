import { Upload } from 'lucide-react';

/** Lies over the browser while files are held over it, and says where they would go. */
export function DropOverlay({ currentPath }: { currentPath: string }) {
  return (
    <div className="pointer-events-none absolute inset-0 z-30 grid animate-fade-in place-items-center rounded-lg border-2 border-accent border-dashed bg-surface/80 p-6">
      <div className="max-w-full rounded-lg border border-line bg-floating px-8 py-6 text-center shadow-menu">
        <Upload aria-hidden className="mx-auto mb-2 size-6 text-accent" />
        <p className="font-semibold text-base">Drop to upload</p>
        <p className="wrap-anywhere text-muted">Files will be added to {currentPath || 'the bucket root'}</p>
      </div>
    </div>
  );
}
