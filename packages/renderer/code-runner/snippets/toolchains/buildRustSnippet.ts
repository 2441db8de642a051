/*
 * Produces Rust programs for S3 operations from text templates, in the same three layers as the
 * other toolchains: shared async functions, one body per operation and a skeleton with `main`. The
 * builder supplies parameters as Rust literals and chooses which functions go in front of `main`.
 * Bodies use the `client` that the skeleton creates and end their calls in `?`, so they depend on
 * `main` returning a boxed error, as the shared functions do too.
 */
import { indented, SNIPPET_DELETE_BATCH, sampleSid, toolchainBuilder } from './toolchainBuilder.ts';

/**
 * Leaves Rust escapes such as `\"` and `\t` in the policy function untouched; an ordinary template
 * would turn them into the bare characters. Substitutions are still filled in.
 */
const { raw } = String;

/** The head of a function with a client, a bucket and further parameters. */
const head = (name: string, parameters: string) => `async fn ${name}(
    client: &aws_sdk_s3::Client,
    bucket: &str,${parameters && `\n    ${parameters},`}
) -> Result<(), Box<dyn std::error::Error>> {`;

/**
 * `chunks` splits 2500 keys into 1000, 1000 and 500, and yields nothing for an empty slice. The
 * deletion and emptying functions are called from `main` only in commented lines, hence
 * `allow(dead_code)`. The download writes chunk by chunk, so the object is never held whole in
 * memory. In the policy function a text without `"Statement"` splits into two empty strings, so
 * the missing `[` ends in the same error as a statement that is not in a list. Only the code
 * `NoSuchBucketPolicy` leads to a fresh policy; other failures are passed on.
 */
const functions = {
  download: `${head('download_object', 'key: &str,\n    path: &str')}
    use std::io::Write;
    let mut out = client.get_object().bucket(bucket).key(key).send().await?;
    let mut file = std::fs::File::create(path)?;
    let mut written = 0;
    while let Some(chunk) = out.body.try_next().await? {
        file.write_all(&chunk)?;
        written += chunk.len();
    }
    file.flush()?;
    println!("downloaded {}/{} to {} ({} bytes)", bucket, key, path, written);
    Ok(())
}
`,
  upload: `${head('upload_file', 'key: &str,\n    path: &str')}
    let body = ByteStream::from_path(path).await?;
    let out = client.put_object().bucket(bucket).key(key).body(body).send().await?;
    println!("uploaded {} to {}/{} (ETag {})", path, bucket, key, out.e_tag().unwrap_or_default());
    Ok(())
}
`,
  deleteObjects: `// DeleteObjects takes up to ${SNIPPET_DELETE_BATCH} keys in one request.
#[allow(dead_code)]
${head('delete_objects', 'keys: &[String]')}
    for batch in keys.chunks(${SNIPPET_DELETE_BATCH}) {
        let mut objects = Vec::new();
        for key in batch {
            objects.push(ObjectIdentifier::builder().key(key).build()?);
        }
        let delete = Delete::builder().set_objects(Some(objects)).quiet(true).build()?;
        let out = client.delete_objects().bucket(bucket).delete(delete).send().await?;
        for error in out.errors() {
            let (key, message) = (error.key().unwrap_or_default(), error.message().unwrap_or_default());
            println!("failed to delete {}: {}", key, message);
        }
        if !out.errors().is_empty() {
            return Err(format!("{} objects were not deleted", out.errors().len()).into());
        }
    }
    println!("deleted {} objects", keys.len());
    Ok(())
}
`,
  emptyBucket: `// Removes current objects only: a versioned bucket keeps its noncurrent versions.
#[allow(dead_code)]
${head('empty_bucket', '')}
    let mut pages = client.list_objects_v2().bucket(bucket).into_paginator().send();
    while let Some(page) = pages.next().await {
        let page = page?;
        let keys: Vec<String> = page.contents().iter().filter_map(|object| object.key().map(String::from)).collect();
        if !keys.is_empty() {
            delete_objects(client, bucket, &keys).await?;
        }
    }
    Ok(())
}
`,
  addStatement: raw`// A new policy replaces the old one, so this adds the statement to those that are there.
${head('add_statement', 'sid: &str,\n    statement: &str')}
    let policy = match client.get_bucket_policy().bucket(bucket).send().await {
        Ok(out) => {
            let policy = out.policy().unwrap_or_default();
            let (start, rest) = policy.split_once("\"Statement\"").unwrap_or_default();
            let list = rest.trim_start_matches([':', ' ', '\t', '\r', '\n']);
            let others = list.strip_prefix('[').ok_or("the statements of the policy are not in a list")?;
            if policy.contains(&format!("\"{}\"", sid)) {
                policy.to_string()
            } else {
                format!("{}\"Statement\":[{},{}", start, statement, others)
            }
        }
        Err(error) => {
            let error = error.into_service_error();
            if error.meta().code() != Some("NoSuchBucketPolicy") {
                return Err(error.into());
            }
            format!("{{\"Version\":\"2012-10-17\",\"Statement\":[{}]}}", statement)
        }
    };
    client.put_bucket_policy().bucket(bucket).policy(policy).send().await?;
    Ok(())
}
`,
};

/** Writes programs for the AWS SDK for Rust. */
export const buildRustSnippet = toolchainBuilder({
  language: 'rust',
  label: 'Rust',
  functions,
  // Each value is a finished Rust literal, quotes included, which is why the templates can write
  // `.key(${key})` directly.
  bodies({ bucket, key, prefix, region, sourceBucket, sourceKey, destBucket, destKey, ...more }) {
    // Ends after `await?`, so the expression is the unwrapped output and a caller can append an
    // accessor such as `.status()`.
    const call = (action: string, fields = '') =>
      `client.${action}().bucket(${bucket})${fields}.send().await?`;
    // The default is debug formatting, because SDK outputs and options implement `Debug` but not
    // `Display`; plain strings pass `{}` to be printed without quotes. The value is an argument
    // and not part of the format string, so braces in a bucket name or key are not read as
    // placeholders.
    const print = (value: string, form = '{:?}') => `println!("${form}", ${value});`;
    // Two bodies do by hand what S3 asks for. Creating a bucket sends a location constraint for
    // each region but `us-east-1`, which S3 does not accept as a constraint. Copying names its
    // source in a header that must be URL-encoded, so each byte of the key is written as a percent
    // code: `a/b` becomes `%61%2F%62`, and a character of two UTF-8 bytes becomes two codes. The
    // presigned link lasts 900 seconds, the same 15 minutes as in the Java program.
    return {
      listBucketObjects: `let out = ${call('list_objects_v2', `.prefix(${prefix})`)};
for object in out.contents() {
    println!("{} ({} bytes)", object.key().unwrap_or_default(), object.size().unwrap_or_default());
}`,
      getBucketInfo: print(`${call('get_bucket_location')}.location_constraint()`),
      createBucket: `let region = ${region};
let mut request = client.create_bucket().bucket(${bucket});
if region != "us-east-1" {
    let configuration = aws_sdk_s3::types::CreateBucketConfiguration::builder()
        .location_constraint(aws_sdk_s3::types::BucketLocationConstraint::from(region))
        .build();
    request = request.create_bucket_configuration(configuration);
}
${print('request.send().await?')}`,
      deleteBucket: `// Optional and permanent: delete every object first. The bucket must be empty.
// empty_bucket(&client, ${bucket}).await?;
${call('delete_bucket')};
println!("bucket deleted");`,
      getObject: `download_object(&client, ${bucket}, ${key}, ${more.downloadPath}).await?;`,
      putObject: `upload_file(&client, ${bucket}, ${key}, ${more.uploadPath}).await?;`,
      deleteObject: `${call('delete_object', `.key(${key})`)};
println!("object deleted");
// Batch: delete_objects(&client, ${bucket}, &[${key}.to_string(), "another-key".to_string()]).await?;`,
      copyObject: `let source_key: String = ${sourceKey}.bytes().map(|byte| format!("%{:02X}", byte)).collect();
let source = format!("{}/{}", ${sourceBucket}, source_key);
let request = client.copy_object().copy_source(source).bucket(${destBucket}).key(${destKey});
${print('request.send().await?')}`,
      getObjectUrl: `let expiry = aws_sdk_s3::presigning::PresigningConfig::expires_in(Duration::from_secs(900))?;
let request = client.get_object().bucket(${bucket}).key(${key}).presigned(expiry).await?;
${print('request.uri()', '{}')}`,
      getBucketPolicy: print(`${call('get_bucket_policy')}.policy().unwrap_or_default()`, '{}'),
      putBucketPolicy: `// This statement refuses outdated encryption, and gives nobody a right.
let statement = ${more.statement};
add_statement(&client, ${bucket}, "${sampleSid}", statement).await?;
println!("policy updated");`,
      deleteBucketPolicy: `${call('delete_bucket_policy')};\nprintln!("policy deleted");`,
      getBucketVersioning: print(`${call('get_bucket_versioning')}.status()`),
      getLifecycleConfiguration: print(`${call('get_bucket_lifecycle_configuration')}.rules()`),
      getBucketNotifications: print(call('get_bucket_notification_configuration')),
      getBucketReplication: print(`${call('get_bucket_replication')}.replication_configuration()`),
    };
  },
  // Returns from `main` early. The `Ok(())` that the skeleton writes after the body then becomes
  // unreachable, which Rust only warns about.
  fail: (message) => `return Err(${message}.into());`,
  // One import list serves all operations, so `unused_imports` is allowed; `Duration`, for
  // example, is needed just for the presigned link. The functions stand at the top level and need
  // no indentation, unlike the body inside `main`. With no functions the empty string leaves no
  // gap before `#[tokio::main]`.
  skeleton: ({ region, functions, body }) => `#![allow(unused_imports)]
use aws_sdk_s3::primitives::ByteStream;
use aws_sdk_s3::types::{Delete, ObjectIdentifier};
use std::time::Duration;

${functions && `${functions}\n`}#[tokio::main]
async fn main() -> Result<(), Box<dyn std::error::Error>> {
    let config = aws_config::defaults(aws_config::BehaviorVersion::latest())
        .region(aws_config::Region::new(${region}))
        .load()
        .await;
    let client = aws_sdk_s3::Client::new(&config);
${indented(body, '    ')}
    Ok(())
}
`,
});
