/*
 * Fills the place of the object list during a wait, in one of two ways. With `emptying` it shows a
 * message at once, with what is deleted so far. Otherwise it stays blank for 150 ms and then fades
 * in the caller's `children` or, without any, a skeleton. The skeleton is built from the shared
 * table parts and column classes, so its columns follow theirs.
 */
import type { EmptyingCounts } from '@corvane/bridge/objects/emptyBucket.ts';
import { type ReactNode, useEffect, useState } from 'react';
import { PageState, Skeleton } from '../../ui/index.ts';
import { describeEmptied } from '../empty-bucket/describeEmptied.ts';
import { ColumnHead, columnClasses, ObjectTable } from '../rows/ObjectTable.tsx';
import { ObjectTableFrame } from './ObjectTableFrame.tsx';

interface Props {
  bucketName: string;
  /** What is gone already of a bucket that is being emptied. */
  emptying?: EmptyingCounts;
  /** What the list will look like, unless it is a table. */
  children?: ReactNode;
}

/** Stands for the list while its first objects are on their way, or while all of the bucket's are being deleted. */
export function BrowserLoadingState({ bucketName, emptying, children }: Props) {
  // Most folders are there sooner, and drawing this first would only hold them up.
  const [isLate, setLate] = useState(false);
  // Runs once per mount, so changed props do not start the wait anew. The cleanup cancels the
  // timer when the list arrives first, say after 80 ms, and no skeleton is ever drawn.
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), 150);
    return () => clearTimeout(timer);
  }, []);

  // Stands after the hooks, which React needs in the same order on each render. While `deleted` is
  // 0, a general sentence takes the place of the count.
  if (emptying)
    return (
      <section aria-busy aria-label={`Emptying bucket ${bucketName}`} className="h-full">
        <PageState
          variant="loading"
          title={`Emptying bucket “${bucketName}”`}
          description={
            emptying.deleted > 0
              ? `${describeEmptied(emptying)} so far.`
              : 'This may take a moment depending on the number of objects.'
          }
          className="h-full"
        />
      </section>
    );
  // The section is there from the start, so `aria-busy` and its label hold even while it is blank.
  return (
    <section aria-busy aria-label="Loading bucket objects" className={isLate ? 'animate-fade-in' : ''}>
      {isLate && (children || <TablePlaceholder />)}
    </section>
  );
}

function TablePlaceholder() {
  return (
    <ObjectTableFrame>
      <ObjectTable>
        <thead>
          <tr>
            <ColumnHead column="select" />
            <ColumnHead column="icon" />
            <ColumnHead column="name">Name</ColumnHead>
            <ColumnHead column="size">Size</ColumnHead>
            <ColumnHead column="lastModified">Last modified</ColumnHead>
            <ColumnHead column="actions">Actions</ColumnHead>
          </tr>
        </thead>
        <tbody>
          {nameWidths.map((width) => (
            <tr key={width} className="flex h-8 items-center *:shrink-0">
              <td className={columnClasses.select}>
                <Skeleton className="mx-auto size-4" />
              </td>
              <td className={columnClasses.icon}>
                <Skeleton className="size-4" />
              </td>
              <td className={columnClasses.name}>
                <Skeleton className={width} />
              </td>
              <td className={columnClasses.size}>
                <Skeleton className="ml-auto w-14" />
              </td>
              <td className={columnClasses.lastModified}>
                <Skeleton className="ml-auto w-32" />
              </td>
              <td className={columnClasses.actions} />
            </tr>
          ))}
        </tbody>
      </ObjectTable>
    </ObjectTableFrame>
  );
}

/**
 * Gives one row per entry, so five. Each width is also its row's React key and must not occur
 * twice.
 */
const nameWidths = ['w-52', 'w-36', 'w-44', 'w-64', 'w-40'];
