@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 ObjectCreated event", record_count=len(records))
    metrics.add_metric(name="ObjectsProcessed", unit=MetricUnit.Count, value=len(records))

    errors: List[str] = []
    result = {"succeeded": 0, "failed": 0, "errors": errors}
    for record in records:
        try:
            process_record(record)
            result["succeeded"] += 1
        except Exception as error:
            logger.exception(f"Failed to process record: {error}")
            result["failed"] += 1
            errors.append(str(error))

    logger.info("Processing complete", **result)
    metrics.add_metric(name="ProcessingSuccess", unit=MetricUnit.Count, value=result["succeeded"])
    metrics.add_metric(name="ProcessingFailure", unit=MetricUnit.Count, value=result["failed"])

    if result["failed"] > 0:
        raise RuntimeError(f"{result['failed']} records failed processing: {errors}")
    return result


@tracer.capture_method
def process_record(record: Dict[str, Any]) -> None:
    bucket = record["s3"]["bucket"]["name"]
    key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
    logger.info(
        "Processing object",
        bucket=bucket,
        key=key,
        size=record["s3"]["object"].get("size", 0),
        event_type=record["eventName"],
        event_time=record["eventTime"],
    )

    response = s3_client.head_object(Bucket=bucket, Key=key)
    logger.info(
        "Object metadata",
        content_type=response.get("ContentType"),
        content_length=response.get("ContentLength"),
        last_modified=str(response.get("LastModified")),
        metadata=response.get("Metadata", {}),
    )

    # Your own logic belongs here, for example:
    # - make thumbnails of images with Pillow
    # - transform the data with pandas
    # - hand it on to other services
    # - add it to an index in DynamoDB or OpenSearch
    #
    # This reads a small object as text:
    # text = s3_client.get_object(Bucket=bucket, Key=key)["Body"].read().decode("utf-8")
