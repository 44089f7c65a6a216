// The three controls of what is drawn with, in the order of the bar.

export const FillColorIndicator = (_props: { className?: string }) => null;
export const StrokeColorIndicator = () => null;
export const StrokeWidthIndicator = () => null;
