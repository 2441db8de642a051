@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 ObjectTagging event", record_count=len(records))
    metrics.add_metric(name="TaggingEvents", unit=MetricUnit.Count, value=len(records))

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        event_type = record["eventName"]
        logger.info("Tagging event", bucket=bucket, key=key, event_type=event_type)

        if "Put" in event_type:
            try:
                response = s3_client.get_object_tagging(Bucket=bucket, Key=key)
                tags = response.get("TagSet", [])
                logger.info("New tags", bucket=bucket, key=key, tags=tags)
                metrics.add_metric(name="TagsAdded", unit=MetricUnit.Count, value=len(tags))
                # Your own logic belongs here, for example:
                # - send objects on their way by their tags
                # - update their metadata in a database
                # - start a workflow for a certain tag
            except Exception as error:
                logger.error(f"Failed to get object tags: {error}")
        elif "Delete" in event_type:
            logger.info("Tags deleted", bucket=bucket, key=key)
            metrics.add_metric(name="TagsDeleted", unit=MetricUnit.Count, value=1)

    return {"status": "success", "processed": len(records)}
