type UsageListener = (category: string, action: string, label: string) => void;

let listener: UsageListener | null = null;

/** An embedding page may count what people do. The editor itself records and sends nothing. */
export function setUsageListener(newListener: UsageListener | null): void {
  listener = newListener;
}

export function reportUsage(category: string, action: string, label: string): void {
  listener?.(category, action, label);
}
