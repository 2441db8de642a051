/** What a build needs to know beside the user's source. Each run gets the very same. */

export const goModule = `module mirelo-execution

go 1.22

require (
	github.com/aws/aws-sdk-go-v2 v1.40.0
	github.com/aws/aws-sdk-go-v2/config v1.31.0
	github.com/aws/aws-sdk-go-v2/service/s3 v1.88.0
)
`;

/**
 * The build step copies the S3 library and what it depends on into target/dependency, where the
 * class path of the run step finds them.
 */
export const mavenProject = [
  '<?xml version="1.0" encoding="UTF-8"?>',
  '<project xmlns="http://maven.apache.org/POM/4.0.0">',
  '<modelVersion>4.0.0</modelVersion>',
  '<groupId>app.corvane.execution</groupId><artifactId>runner</artifactId><version>1</version>',
  '<properties><maven.compiler.release>17</maven.compiler.release>',
  '<project.build.sourceEncoding>UTF-8</project.build.sourceEncoding></properties>',
  '<dependencies><dependency><groupId>software.amazon.awssdk</groupId><artifactId>s3</artifactId>',
  '<version>2.33.9</version></dependency></dependencies></project>',
].join('');

/**
 * Cargo names the binary after the package, so the name has to agree with the program of the run
 * step and with the pattern of approved programs in runStep.
 */
export const cargoManifest = `[package]
name = "mirelo-runner"
version = "0.1.0"
edition = "2021"

[dependencies]
aws-config = "1"
aws-sdk-s3 = "1"
tokio = { version = "1", features = ["macros", "rt-multi-thread"] }
`;

/**
 * The assembly takes its name from the project file, which is why the run step names a DLL like
 * it. Version 4.* lets a restore pick the newest release below 5.
 */
export const dotnetProject = [
  '<Project Sdk="Microsoft.NET.Sdk"><PropertyGroup><OutputType>Exe</OutputType>',
  '<TargetFramework>net8.0</TargetFramework><ImplicitUsings>enable</ImplicitUsings><Nullable>enable</Nullable>',
  '</PropertyGroup><ItemGroup><PackageReference Include="AWSSDK.S3" Version="4.*" /></ItemGroup></Project>',
].join('');
