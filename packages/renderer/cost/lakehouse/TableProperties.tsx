/*
 * Turns lines of key=value into a statement that sets table properties, and hands it to the
 * parent's query dialog. Nothing is changed from here: the statement is only a draft until the
 * user runs it.
 */
import { useState } from 'react';
import { Button, CollapsibleSection, Field, Textarea } from '../../ui/index.ts';
import type { AskedQuery } from '../queries/askedQuery.ts';
import { buildSetTablePropertiesSql, catalogOfTableBucket, parseTableProperties } from './tableStatements.ts';
import type { ChosenTable } from './useTableChoice.ts';

interface Props {
  table: ChosenTable;
  onAsk: (query: AskedQuery) => void;
}

/** Writes the statement that sets properties of the table, for the user to run. */
export function TableProperties({ table, onAsk }: Props) {
  // The example to start from is 128 MB in bytes: 128 × 1024 × 1024 = 134217728.
  const [text, setText] = useState('write.target-file-size-bytes=134217728');
  const [fault, setFault] = useState<string>();
  const write = () => {
    const catalog = catalogOfTableBucket(table.bucketName);
    // Parsing and building may both throw. Then onAsk is not reached, and the message appears at
    // the field with the text kept for correction.
    try {
      const properties = parseTableProperties(text);
      const draft = buildSetTablePropertiesSql(catalog, table.namespace, table.name, properties);
      // The catalog goes along separately because the statement itself starts at the namespace, as
      // in ALTER TABLE `sales`.
      onAsk({ draft, catalog });
      setFault(undefined);
    } catch (error) {
      setFault((error as Error).message);
    }
  };
  return (
    <CollapsibleSection
      title="Table properties"
      description="Settings of the table itself, by their Iceberg names."
    >
      <div className="grid max-w-xl gap-3 pl-5.5">
        <Field label="Properties" fault={fault} hint="One a line, as in key=value.">
          {(attributes) => (
            <Textarea
              {...attributes}
              className="font-mono text-code"
              value={text}
              onChange={({ target }) => setText(target.value)}
            />
          )}
        </Field>
        <Button variant="outline" className="w-fit" onClick={write}>
          Open the statement
        </Button>
      </div>
    </CollapsibleSection>
  );
}
