/*
 * Checks the billed bytes, the price, the verdict and the suggested partition columns for sample
 * runs, and that impossible byte counts are refused.
 */
import { expect, test } from 'vitest';
import { assessPartitionHealth } from './assessPartitionHealth.ts';

/**
 * The order matters: arrays within toMatchObject have to match item by item.
 */
const byDay = [
  'projection.enabled=true',
  'projection.dt.type=date',
  'projection.dt.range=NOW-10YEARS,NOW',
  'projection.dt.format=yyyy-MM-dd',
];

// The rows sit on both sides of the limits. 2e10 bytes are 0.02 TB, and 0.1 USD for them means 5
// USD per TB. The name update_date must not count as date, nor dtx as dt.
test.each<[bytes: number, query: string, partitions: string[], expected: object]>([
  [
    1,
    'SELECT 1',
    [],
    { billedBytes: 10_485_760, estimatedUsd: expect.closeTo(0.0000524288), severity: 'healthy' },
  ],
  [5e9, 'SELECT update_date, dtx', [], { severity: 'healthy', suggestedColumns: [] }],
  [2e10, 'SELECT 1', [], { severity: 'consider', estimatedUsd: 0.1, projectionProperties: [] }],
  [2e10, 'SELECT 1', ['dt'], { severity: 'healthy' }],
  [2e11, "WHERE DT = '2026-01-01' AND dt > x", [], { severity: 'high', projectionProperties: byDay }],
  [2e11, 'WHERE dt = x', ['DT'], { severity: 'healthy', suggestedColumns: [] }],
  [0, 'Region, month', [], { suggestedColumns: ['region', 'month'] }],
])('%d bytes for %s, partitioned by %j', (bytes, query, partitions, expected) => {
  expect(assessPartitionHealth(bytes, query, partitions)).toMatchObject(expected);
});

test.each([-1, Number.NaN, Number.POSITIVE_INFINITY])('refuses %d bytes', (bytes) => {
  expect(() => assessPartitionHealth(bytes, '')).toThrow('Scanned bytes cannot be negative');
});
