/*
 * Reads the documents of one data source and shows them as a table, or a short note when there are
 * none. The table sits in a box of fixed height, so a long list does not stretch the page.
 */
import type { SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { ResultTable } from '../../../cost/index.ts';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { PageState } from '../../../ui/index.ts';
import { statusText } from './BedrockStatus.tsx';
import { useDocuments } from './useKnowledgeBases.ts';

/**
 * The cells of each row below follow this order, so a new column needs its cell at the same place.
 * Missing values become empty strings there; `statusText` could not lower the case of `undefined`.
 */
const columns = ['Document', 'Status', 'Reason', 'Updated'].map((label) => ({ label }));

/** The documents of a data source, of which there can be very many. */
export function DocumentList({ source }: { source: SourceAddress }) {
  return (
    <SettingReading
      reading={useDocuments(source)}
      what="documents"
      permission="bedrock:ListKnowledgeBaseDocuments"
      loadingText="Loading documents"
    >
      {(documents) =>
        documents.length === 0 ? (
          <PageState variant="empty" title="This data source has no documents yet" />
        ) : (
          <div className="flex h-80 flex-col">
            <ResultTable
              label="Documents"
              columns={columns}
              rows={documents.map(({ id, status = '', statusReason = '', updatedAt }) => [
                id,
                statusText(status),
                statusReason,
                updatedAt ? formatDateTime(updatedAt) : '',
              ])}
            />
          </div>
        )
      }
    </SettingReading>
  );
}
