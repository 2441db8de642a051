from botocore.config import Config

# A link opens in every Region only with the newest signature and the Region's own address
s3_client = boto3.client(
    's3',
    region_name='<region>',
    config=Config(signature_version='s3v4', s3={'addressing_style': 'virtual'})
)

def get_presigned_url(bucket_name, object_key, expiration=3600):
    """Generate a link that opens an object for a limited time"""
    print(f"Generating presigned URL for {bucket_name}/{object_key} (expires in {expiration}s)")
    try:
        url = s3_client.generate_presigned_url(
            'get_object',
            Params={'Bucket': bucket_name, 'Key': object_key},
            ExpiresIn=expiration
        )
        print("Presigned URL generated successfully:")
        print(url)
        return url
    except ClientError as e:
        print(f"Error generating presigned URL: {e}")
        raise

# Usage
url = get_presigned_url('<bucketName>', '<objectKey>', 3600)
# URL valid for 1 hour
