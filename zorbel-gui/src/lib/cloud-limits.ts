/** As many cloud variables as the platform takes. The runtime allows more, so that the warning about it can show. */
export const CLOUD_VARIABLE_WARNING_LIMIT = 10;
