import { Search } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { IconButton } from '../../ui/index.ts';
import { type CatalogEntry, useOpenRequest } from '../../window/index.ts';
import { SearchPanel } from '../search/SearchPanel.tsx';

export interface SearchAcrossBucketsProps {
  /** Opens the bucket at the folder that holds the object. */
  onNavigate: (bucket: string, key: string) => void;
  /** Each new value opens the search. */
  openRequest: number | undefined;
  /** Runs a feature; without it none are found. */
  onOpenFeature?: (entry: CatalogEntry) => void;
}

/** Finds objects by their keys in all buckets: a button that turns into a field with what was found below it. */
export function SearchAcrossBuckets({ onNavigate, openRequest, onOpenFeature }: SearchAcrossBucketsProps) {
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const opener = useRef<HTMLButtonElement>(null);
  useOpenRequest(openRequest, () => setIsOpen(true));

  useEffect(() => {
    if (!isOpen) return;
    const closeOutside = ({ target }: MouseEvent) => {
      if (!box.current?.contains(target as Node)) setIsOpen(false);
    };
    document.addEventListener('mousedown', closeOutside);
    return () => document.removeEventListener('mousedown', closeOutside);
  }, [isOpen]);

  const close = () => {
    flushSync(() => setIsOpen(false));
    opener.current?.focus();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes it from each of its controls
    <div
      ref={box}
      data-slot="search-across-buckets"
      className="relative flex items-center gap-1"
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || !isOpen || event.nativeEvent.isComposing) return;
        event.preventDefault();
        close();
      }}
    >
      {isOpen ? (
        <SearchPanel onNavigate={onNavigate} onOpenFeature={onOpenFeature} onClose={close} />
      ) : (
        <IconButton ref={opener} label="Search across buckets" onClick={() => setIsOpen(true)}>
          <Search aria-hidden />
        </IconButton>
      )}
    </div>
  );
}
