/*
 * Reads databases and tables from AWS Glue and reshapes the SDK's capitalised, optional fields
 * into plain lower-case objects. The two listings hand collectPages a function that fetches one
 * page for a given token, then map the gathered items. The single read makes one call and adds
 * columns, partition keys and formats. Listed and single tables go through the same describeTable,
 * so their basic fields agree. Failures are not caught here; they reach the caller.
 */
import type { Column, Glue, Table } from '@aws-sdk/client-glue';
import type { CatalogTableDetails } from '@corvane/bridge/cost/glue.ts';
import { collectPages } from '../../async/collectPages.ts';

const MaxResults = 100;
const repeated = 'Glue returned a repeated pagination token';

export async function listDatabases(glue: Glue) {
  const { items } = await collectPages({
    async list(NextToken) {
      const page = await glue.getDatabases({ MaxResults, NextToken });
      return { NextToken: page.NextToken, items: page.DatabaseList };
    },
    repeated,
  });
  return {
    databases: items.map(({ Name: name, Description: description, LocationUri: locationUri }) => ({
      name,
      description,
      locationUri,
    })),
  };
}

export async function listTables(glue: Glue, DatabaseName: string) {
  const { items } = await collectPages({
    async list(NextToken) {
      const page = await glue.getTables({ DatabaseName, MaxResults, NextToken });
      return { NextToken: page.NextToken, items: page.TableList };
    },
    repeated,
  });
  // The dates of the SDK become ISO texts here; a table without them keeps undefined in both
  // fields.
  return {
    tables: items.map((table) => ({
      ...describeTable(table),
      createdTime: table.CreateTime?.toISOString(),
      updatedTime: table.UpdateTime?.toISOString(),
    })),
  };
}

export async function readTable(
  glue: Glue,
  DatabaseName: string,
  Name: string,
): Promise<{ table: CatalogTableDetails }> {
  // A reply without a Table falls back to an object with only the requested name, so the answer
  // then has that name, empty column lists and undefined elsewhere.
  const { Table: table = { Name } } = await glue.getTable({ DatabaseName, Name });
  const { StorageDescriptor: storage } = table;
  return {
    table: {
      ...describeTable(table),
      columns: (storage?.Columns ?? []).map(describeColumn),
      partitionKeys: (table.PartitionKeys ?? []).map(describeColumn),
      inputFormat: storage?.InputFormat,
      outputFormat: storage?.OutputFormat,
      serializationLibrary: storage?.SerdeInfo?.SerializationLibrary,
      parameters: table.Parameters,
    },
  };
}

/**
 * The classification is taken from the free-form table parameters, where tableInput stores the
 * format in lower case. A table without that parameter gets undefined.
 */
const describeTable = ({ Name, StorageDescriptor, TableType, Parameters }: Table) => ({
  name: Name,
  location: StorageDescriptor?.Location,
  tableType: TableType,
  classification: Parameters?.classification,
});

const describeColumn = ({ Name: name, Type: type, Comment: comment }: Column) => ({ name, type, comment });
