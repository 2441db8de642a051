import { Search, X } from 'lucide-react';
import { useState } from 'react';
import { IconButton, Popover, PopoverContent, PopoverTrigger } from '../../ui/index.ts';
import { useOpenRequest } from '../../window/index.ts';
import { KeySearchPanel } from './KeySearchPanel.tsx';

interface Props {
  bucketName: string;
  /** Each new value opens the search. */
  openRequest: number | undefined;
  onChoose: (key: string, isFolder: boolean) => void;
}

/** The button that opens the search through the whole bucket. */
export function KeySearch({ bucketName, openRequest, onChoose }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  useOpenRequest(openRequest, () => setIsOpen(true));
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger asChild>
        <IconButton label="Search in bucket">
          {isOpen ? <X aria-hidden /> : <Search aria-hidden />}
        </IconButton>
      </PopoverTrigger>
      <PopoverContent
        aria-label="Search in bucket"
        align="start"
        sideOffset={6}
        collisionPadding={12}
        // The review of what a search costs stands in a dialog before it, and leaves it open.
        onFocusOutside={(event) => {
          if ((event.target as Element).closest('[role=dialog]')) event.preventDefault();
        }}
        className="z-40 flex w-85 max-w-[calc(100vw-1.5rem)] flex-col overflow-hidden p-0"
      >
        <KeySearchPanel
          key={bucketName}
          bucketName={bucketName}
          onChoose={(key, isFolder) => {
            setIsOpen(false);
            onChoose(key, isFolder);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
