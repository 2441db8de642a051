@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 ObjectRestore event", record_count=len(records))
    metrics.add_metric(name="RestoreEvents", unit=MetricUnit.Count, value=len(records))

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        event_type = record["eventName"]
        logger.info("Glacier restore event", bucket=bucket, key=key, event_type=event_type)

        if "Completed" in event_type:
            logger.info("Object restored and available", bucket=bucket, key=key)
            metrics.add_metric(name="RestoreCompleted", unit=MetricUnit.Count, value=1)
            # Your own logic belongs here. The restored copy is there for a limited time only.
        elif "Post" in event_type:
            logger.info("Restore initiated", bucket=bucket, key=key)
            metrics.add_metric(name="RestoreInitiated", unit=MetricUnit.Count, value=1)
        elif "Delete" in event_type:
            logger.info("Restored copy expired", bucket=bucket, key=key)
            metrics.add_metric(name="RestoreExpired", unit=MetricUnit.Count, value=1)

    return {"status": "success", "processed": len(records)}
