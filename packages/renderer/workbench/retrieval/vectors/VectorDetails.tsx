import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { CopyButton, ExactName, PageState } from '../../../ui/index.ts';
import { Metadata } from './Metadata.tsx';
import { type PreviewSource, SourcePreview } from './SourcePreview.tsx';
import { useVector } from './useVectors.ts';

interface Props {
  index: IndexAddress;
  vectorKey: string;
  onPreview: PreviewSource;
}

/** How many of a vector's numbers show. Nobody reads the others, but they can be copied. */
const shownValues = 8;

/** One vector: its numbers, its metadata, and the way to the object that it was made of. */
export function VectorDetails({ index, vectorKey, onPreview }: Props) {
  return (
    <SettingReading
      reading={useVector(index, vectorKey)}
      what="vector"
      permission="s3vectors:GetVectors"
      loadingText="Loading the vector"
    >
      {({ vector }) =>
        vector ? (
          <div className="grid min-w-0 content-start gap-3">
            <ExactName name={vector.key} className="wrap-anywhere font-medium" />
            <div>
              <div className="flex items-center gap-1 text-muted text-xs">
                {formatCount(vector.values.length)} values
                <CopyButton
                  label="Copy the values"
                  text={JSON.stringify(vector.values)}
                  message="They can be pasted into the similarity search."
                />
              </div>
              <p className="select-text font-mono text-code">
                {vector.values.slice(0, shownValues).join(', ')}
                {vector.values.length > shownValues && ', …'}
              </p>
            </div>
            <Metadata metadata={vector.metadata} className="max-h-64" />
            <SourcePreview metadata={vector.metadata} onPreview={onPreview} />
          </div>
        ) : (
          <PageState
            variant="empty"
            title="The index has no such vector"
            description="Keys are compared as a whole, with their capital letters."
          />
        )
      }
    </SettingReading>
  );
}
