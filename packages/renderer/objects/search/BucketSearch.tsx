import { memo } from 'react';
import { BucketPath } from './BucketPath.tsx';
import { KeySearch } from './KeySearch.tsx';

export interface BucketSearchProps {
  /** Empty while none is selected. */
  bucketName: string;
  /** The shown folder's prefix; empty at the bucket's root. */
  currentPath: string;
  /** Gets the prefix to open, exactly as it is in the bucket; empty for the root. */
  onBreadcrumbClick: (prefix: string) => void;
  /** Gets the whole key of the object or folder that was chosen. */
  onSearchResultClick: (key: string, isFolder: boolean) => void;
  /** Each new value opens the search. */
  searchOpenRequest?: number | undefined;
}

/** The path to the shown folder, each part of which leads there, and the search through the whole bucket. */
export const BucketSearch = memo(function BucketSearch({
  bucketName,
  currentPath,
  onBreadcrumbClick,
  onSearchResultClick,
  searchOpenRequest,
}: BucketSearchProps) {
  return (
    <>
      <BucketPath bucketName={bucketName} currentPath={currentPath} onOpen={onBreadcrumbClick} />
      {bucketName && (
        <KeySearch bucketName={bucketName} openRequest={searchOpenRequest} onChoose={onSearchResultClick} />
      )}
    </>
  );
});
