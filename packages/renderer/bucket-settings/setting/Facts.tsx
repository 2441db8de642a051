import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Fragment, type ReactNode } from 'react';
import { ExactName } from '../../ui/index.ts';

/** Holds each `Fact` about a setting, side by side as far as there is room. */
export function Facts({ children }: { children: ReactNode }) {
  return <dl className="flex flex-wrap gap-x-4 gap-y-1">{children}</dl>;
}

/** As in "Storage: Glacier". */
export function Fact({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div>
      <dt className="inline text-muted">{name}: </dt>
      <dd className="inline">{children}</dd>
    </div>
  );
}

/** For which objects a setting is, as far as their keys and tags tell. */
export function FilterFacts({ prefix, tags }: { prefix: string | undefined; tags: readonly Tag[] }) {
  return (
    <>
      {prefix && (
        <Fact name="Prefix">
          <ExactName name={prefix} />
        </Fact>
      )}
      {tags.length > 0 && (
        <Fact name="Tags">
          {tags.map(({ key, value }, index) => (
            <Fragment key={key}>
              {index > 0 && ', '}
              <ExactName name={`${key}=${value}`} />
            </Fragment>
          ))}
        </Fact>
      )}
    </>
  );
}
