/*
 * Lets the user pick one of the account's CloudFront functions and puts it in an editor. The list
 * supplies the names and whether each is published, while the editor reads the function itself by
 * name.
 */
import { useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { ChoiceField } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { FunctionEditor } from './FunctionEditor.tsx';

/** Changes what runs at CloudFront's edge, before its cache. */
export function EdgeFunctions() {
  const reading = useRead({
    key: ['cloudFront', 'functions'],
    request: () => api.zavuEdgeListFunctions(),
    isGlobal: true,
  });
  const [chosen, choose] = useState('');
  return (
    <WorkbenchPanel
      panel="edge-functions"
      title="CloudFront Functions"
      description="They see each request before the cache does. Visitors meet a change once it was tested and published."
    >
      <SettingReading
        reading={reading}
        what="functions"
        permission="cloudfront:ListFunctions"
        loadingText="Loading functions"
      >
        {({ functions }) => {
          // The pick counts only while the list still has it. If `b` was picked and a fresh list
          // holds just `a` and `c`, `a` is shown. An empty list gives undefined, which leads to
          // the message below.
          const name = functions.some((each) => each.name === chosen) ? chosen : functions[0]?.name;
          if (!name)
            return (
              <p className="text-muted">
                This account has none. The S3 site doctor makes one when folders are to show their pages.
              </p>
            );
          // The `key` makes React mount a new editor for each name, so the test path and the
          // outcome of one function are not carried over to the next.
          return (
            <>
              <div className="max-w-96">
                <ChoiceField
                  label="Function"
                  choices={Object.fromEntries(
                    functions.map((each) => [
                      each.name,
                      each.isPublished ? each.name : `${each.name} (not published)`,
                    ]),
                  )}
                  value={name}
                  onChange={choose}
                />
              </div>
              <FunctionEditor key={name} name={name} />
            </>
          );
        }}
      </SettingReading>
    </WorkbenchPanel>
  );
}
