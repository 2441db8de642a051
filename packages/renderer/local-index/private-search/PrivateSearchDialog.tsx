/*
 * Puts the word search and the indexing of the current folder into one dialog, both fed by a
 * single reading of the bucket's index. The number of indexed files decides what is shown: with 0
 * there is a hint and no search field, with 14 the field appears above the indexing part. A build
 * or a clearing in the lower part thus changes the upper one through that reading, without a
 * callback between them.
 */
import { FileSearch } from 'lucide-react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { DialogBody, PageState, WorkDialog } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { showFoundObject } from '../showFoundObject.ts';
import { IndexedTexts } from './IndexedTexts.tsx';
import { usePrivateIndex } from './usePrivateIndex.ts';
import { WordSearch } from './WordSearch.tsx';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'openTool'>;

/** Finds text files by the words in them, and indexes the folder that is shown. */
export function PrivateSearchDialog({ isOpen, onOpenChange, bucketName, currentPath, openTool }: Props) {
  // Asks for the whole bucket, while indexing below is limited to currentPath. Files of other
  // folders therefore count here and can be found as well.
  const reading = usePrivateIndex(bucketName);
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      title={
        <>
          <FileSearch aria-hidden />
          Private content search
        </>
      }
      description="Finds words in text files. Neither these nor what you look for is kept: the index on this computer holds only hashes of words, made with a key of your own."
    >
      <DialogBody className="flex flex-col gap-5">
        <SettingReading reading={reading} what="index" loadingText="Loading the index...">
          {(index) => (
            <>
              {index.objectCount > 0 && (
                <WordSearch
                  bucketName={bucketName}
                  onChoose={(found) => {
                    // Closes this dialog before the found file is shown, so that the two do not
                    // lie on top of each other.
                    onOpenChange(false);
                    showFoundObject(bucketName, found, openTool);
                  }}
                />
              )}
              <IndexedTexts bucketName={bucketName} prefix={currentPath} index={index} />
              {index.objectCount === 0 && (
                <PageState
                  variant="empty"
                  icon={<FileSearch />}
                  title="Nothing is indexed yet"
                  description="Index a folder once. From then on, its files are found by their words without a request to the server."
                />
              )}
            </>
          )}
        </SettingReading>
      </DialogBody>
    </WorkDialog>
  );
}
