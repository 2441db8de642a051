/*
 * Supplies the C# parts from which toolchainBuilder makes whole programs: helper functions, a body
 * for each operation, a failing statement and the frame around them. Everything here is text of
 * C#, and the values put into it have to be C# expressions already, with their quotes and escapes.
 * A body does its work directly or calls a helper, which the frame places behind it.
 */
import { SNIPPET_DELETE_BATCH, sampleSid, toolchainBuilder } from './toolchainBuilder.ts';

/**
 * Keeps backslashes as they are written. In a plain template \" would lose its backslash and end
 * the C# string too early. Substitutions still work.
 */
const { raw } = String;

/**
 * A body calls these by their C# names, and EmptyBucketAsync itself calls DeleteObjectsAsync, so a
 * program with the first needs the second too. AddStatementAsync works on the text of the policy:
 * {"Id":"x","Statement":[A]} is cut at "Statement", and the new statement S goes in front, which
 * gives {"Id":"x","Statement":[S,A]}. If the quoted sid is already in the policy, the policy is
 * written back unchanged.
 */
const functions = {
  download: `static async Task DownloadObjectAsync(IAmazonS3 s3, string bucket, string key, string path)
{
    using var response = await s3.GetObjectAsync(new GetObjectRequest { BucketName = bucket, Key = key });
    await response.WriteResponseStreamToFileAsync(path, false, CancellationToken.None);
    Console.WriteLine($"downloaded {bucket}/{key} to {path} ({new FileInfo(path).Length} bytes)");
}
`,
  upload: `static async Task UploadFileAsync(IAmazonS3 s3, string bucket, string key, string path)
{
    var response = await s3.PutObjectAsync(new PutObjectRequest { BucketName = bucket, Key = key, FilePath = path });
    Console.WriteLine($"uploaded {path} to {bucket}/{key} (ETag {response.ETag})");
}
`,
  deleteObjects: `// DeleteObjects takes up to ${SNIPPET_DELETE_BATCH} keys in one request.
static async Task DeleteObjectsAsync(IAmazonS3 s3, string bucket, List<string> keys)
{
    foreach (var batch in keys.Chunk(${SNIPPET_DELETE_BATCH}))
    {
        var objects = batch.Select(key => new KeyVersion { Key = key }).ToList();
        try
        {
            await s3.DeleteObjectsAsync(new DeleteObjectsRequest { BucketName = bucket, Objects = objects, Quiet = true });
        }
        catch (DeleteObjectsException exception)
        {
            foreach (var error in exception.Response.DeleteErrors)
            {
                Console.WriteLine($"failed to delete {error.Key}: {error.Message}");
            }
            throw;
        }
    }
    Console.WriteLine($"deleted {keys.Count} objects");
}
`,
  emptyBucket: `// Removes current objects only: a versioned bucket keeps its noncurrent versions.
static async Task EmptyBucketAsync(IAmazonS3 s3, string bucket)
{
    var request = new ListObjectsV2Request { BucketName = bucket };
    ListObjectsV2Response page;
    do
    {
        page = await s3.ListObjectsV2Async(request);
        var keys = (page.S3Objects ?? new List<S3Object>()).Select(each => each.Key).ToList();
        if (keys.Count > 0)
        {
            await DeleteObjectsAsync(s3, bucket, keys);
        }
        request.ContinuationToken = page.NextContinuationToken;
    } while (page.IsTruncated == true);
}
`,
  addStatement: raw`// A new policy replaces the old one, so this adds the statement to those that are there.
static async Task AddStatementAsync(IAmazonS3 s3, string bucket, string sid, string statement)
{
    string? policy = null;
    try
    {
        policy = (await s3.GetBucketPolicyAsync(new GetBucketPolicyRequest { BucketName = bucket })).Policy;
    }
    catch (AmazonS3Exception error) when (error.ErrorCode == "NoSuchBucketPolicy")
    {
    }
    if (string.IsNullOrEmpty(policy))
    {
        policy = "{\"Version\":\"2012-10-17\",\"Statement\":[" + statement + "]}";
    }
    else if (!policy.Contains("\"" + sid + "\""))
    {
        var parts = policy.Split("\"Statement\"", 2);
        var list = parts.Last().TrimStart(':', ' ', '\t', '\r', '\n');
        if (!list.StartsWith('['))
        {
            throw new InvalidOperationException("the statements of the policy are not in a list");
        }
        policy = parts[0] + "\"Statement\":[" + statement + "," + list.Substring(1);
    }
    await s3.PutBucketPolicyAsync(new PutBucketPolicyRequest { BucketName = bucket, Policy = policy });
}
`,
};

/**
 * Takes an expression, not plain text: a message has to bring its own double quotes, as in
 * '"bucket deleted"'.
 */
const print = (value: string) => `Console.WriteLine(${value});`;

/** Writes programs for the AWS SDK for .NET. */
export const buildCSharpSnippet = toolchainBuilder({
  language: 'csharp',
  label: 'C#',
  functions,
  // The names taken out here are used in several places; the paths and the statement stay in more.
  // Some values also stand in comment lines of the program, so a literal must not contain a line
  // break, or the rest of it would become code.
  bodies({ bucket, key, prefix, sourceBucket, sourceKey, destBucket, destKey, ...more }) {
    // The method and its request type share the name of the action. For DeleteObject with a key
    // this gives await s3.DeleteObjectAsync(new DeleteObjectRequest { BucketName = "photos", Key =
    // "a" }). There is no semicolon, so the call can stand inside print or be closed by its user.
    const call = (action: string, fields = '') =>
      `await s3.${action}Async(new ${action}Request { BucketName = ${bucket}${fields} })`;
    // The keys are the ids of operations. Where a member of the reply is read, the call is in
    // parentheses, since await would otherwise apply to the member. Lists of the reply can be
    // null, hence the fallbacks to an empty list and to 0.
    return {
      listBucketObjects: `var response = ${call('ListObjectsV2', `, Prefix = ${prefix}`)};
foreach (var each in response.S3Objects ?? new List<S3Object>())
{
    Console.WriteLine($"{each.Key} ({each.Size} bytes)");
}`,
      getBucketInfo: print(`(${call('GetBucketLocation')}).Location`),
      createBucket: print(call('PutBucket')),
      deleteBucket: `// Optional and permanent: delete every object first. The bucket must be empty.
// await EmptyBucketAsync(s3, ${bucket});
${call('DeleteBucket')};
${print('"bucket deleted"')}`,
      getObject: `await DownloadObjectAsync(s3, ${bucket}, ${key}, ${more.downloadPath});`,
      putObject: `await UploadFileAsync(s3, ${bucket}, ${key}, ${more.uploadPath});`,
      deleteObject: `${call('DeleteObject', `, Key = ${key}`)};
${print('"object deleted"')}
// Batch: await DeleteObjectsAsync(s3, ${bucket}, new List<string> { ${key}, "another-key" });`,
      copyObject: `Console.WriteLine(await s3.CopyObjectAsync(new CopyObjectRequest
{
    SourceBucket = ${sourceBucket},
    SourceKey = ${sourceKey},
    DestinationBucket = ${destBucket},
    DestinationKey = ${destKey},
}));`,
      getObjectUrl: `Console.WriteLine(s3.GetPreSignedURL(new GetPreSignedUrlRequest
{
    BucketName = ${bucket},
    Key = ${key},
    Expires = DateTime.UtcNow.AddMinutes(15),
}));`,
      getBucketPolicy: print(`(${call('GetBucketPolicy')}).Policy`),
      putBucketPolicy: `// This statement refuses outdated encryption, and gives nobody a right.
var statement = ${more.statement};
await AddStatementAsync(s3, ${bucket}, "${sampleSid}", statement);
${print('"policy updated"')}`,
      deleteBucketPolicy: `${call('DeleteBucketPolicy')};\n${print('"policy deleted"')}`,
      getBucketVersioning: print(`(${call('GetBucketVersioning')}).VersioningConfig.Status`),
      getLifecycleConfiguration: print(
        `(${call('GetLifecycleConfiguration')}).Configuration.Rules?.Count ?? 0`,
      ),
      getBucketNotifications: print(call('GetBucketNotification')),
      getBucketReplication: print(`(${call('GetBucketReplication')}).Configuration.Role`),
    };
  },
  // A complete statement that can take the place of a body. The message is put in as an
  // expression, so it must already be quoted.
  fail: (message) => `throw new NotSupportedException(${message});`,
  // The usings have to come first in C#. The body consists of top-level statements, and the
  // functions are local to them, which is why they may follow the code that calls them. Without
  // functions nothing is added after the body.
  skeleton: ({ region, functions, body }) => `using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Threading;
using System.Threading.Tasks;
using Amazon;
using Amazon.S3;
using Amazon.S3.Model;

using var s3 = new AmazonS3Client(RegionEndpoint.GetBySystemName(${region}));
${body}
${functions && `\n${functions}`}`,
});
