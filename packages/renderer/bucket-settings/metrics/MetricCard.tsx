/*
 * Frames one CloudWatch metric as a card with a title, an optional chooser and the value.
 * `ReadValue` deals with the reading, and `children` is called only with a series that has
 * datapoints; an empty one gives “No data” and its hint instead.
 */
import type { MetricSeries } from '@corvane/bridge/cost/bucketMetrics.ts';
import type { ComponentProps, ReactNode } from 'react';
import { ReadValue } from '../setting/ReadValue.tsx';

/**
 * Takes the type of `reading` from `ReadValue` itself, so the two can't drift apart.
 */
interface Props extends Pick<ComponentProps<typeof ReadValue<MetricSeries>>, 'reading'> {
  title: ReactNode;
  /** Chooses what is shown. */
  choice?: ReactNode;
  /** Draws a series that is not empty. */
  children: (series: MetricSeries) => ReactNode;
}

/** One figure of CloudWatch, or why there is none. */
export function MetricCard({ title, choice, reading, children }: Props) {
  return (
    <div className="grid content-start gap-2 rounded-lg border border-line p-3">
      <h4 className="text-muted text-xs">{title}</h4>
      {choice}
      <div className="min-h-12">
        <ReadValue reading={reading} what="this metric" permission="cloudwatch:GetMetricStatistics">
          {(series) =>
            series.datapoints.length ? (
              children(series)
            ) : (
              <>
                <p className="font-medium">No data</p>
                <p className="text-muted text-xs">{series.hint}</p>
              </>
            )
          }
        </ReadValue>
      </div>
    </div>
  );
}

/**
 * Digits of equal width keep the number from shifting when its value changes.
 */
export function Figure({ children }: { children: ReactNode }) {
  return <p className="select-text font-semibold text-xl tabular-nums">{children}</p>;
}
