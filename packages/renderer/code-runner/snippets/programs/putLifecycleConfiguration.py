s3 = boto3.client('s3', region_name='<region>')

# Replaces all lifecycle rules of the bucket. These delete each object after a year
def set_lifecycle_rules(bucket_name):
    s3.put_bucket_lifecycle_configuration(
        Bucket=bucket_name,
        LifecycleConfiguration={
            'Rules': [
                {
                    'ID': 'MoveToInfrequentAccess',
                    'Status': 'Enabled',
                    'Filter': {'Prefix': ''},
                    'Transitions': [
                        {'Days': 30, 'StorageClass': 'STANDARD_IA'},
                        {'Days': 90, 'StorageClass': 'GLACIER'}
                    ],
                    'Expiration': {'Days': 365}
                },
                {
                    'ID': 'CleanupIncompleteUploads',
                    'Status': 'Enabled',
                    'Filter': {'Prefix': ''},
                    'AbortIncompleteMultipartUpload': {'DaysAfterInitiation': 7}
                }
            ]
        }
    )
    print("Lifecycle rules applied successfully")

set_lifecycle_rules('<bucketName>')
