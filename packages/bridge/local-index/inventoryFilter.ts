export type Comparison = 'equals' | 'notEquals' | 'lessThan' | 'atMost' | 'greaterThan' | 'atLeast';

/** One test of what the index knows of an object. Sizes are in bytes, times in milliseconds since 1970. */
type InventoryCondition = { kind: 'condition' } & (
  | { column: 'key'; operator: Comparison | 'contains' | 'startsWith' | 'glob'; value: string }
  | { column: 'size' | 'lastModified'; operator: Comparison; value: number }
  | { column: 'storageClass'; operator: 'equals' | 'notEquals'; value: string }
  | { column: 'isFolder' | 'isLatest' | 'isDeleteMarker'; operator: 'equals'; value: boolean }
);

/** Which rows of the local index a search is for. */
export type InventoryFilter =
  | { kind: 'allOf' | 'anyOf'; children: InventoryFilter[] }
  | { kind: 'negation'; child: InventoryFilter }
  | InventoryCondition;
