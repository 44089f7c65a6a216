/**
 * Texts that are given in Chinese, with their English wording. Chinese interfaces show the left side unless they have a
 * translation, all others translate the right one.
 */
export const englishWordings: Record<string, string> = {
  // Extension lookup and galleries.
  加载Vantle扩展: "Load Vantle extension",
  "从Vantle加载扩展，可从 {address} 获取。": "Load extensions from Vantle; they are available at {address}.",
  "输入Vantle扩展ID：": "Enter Vantle extension ID:",
  输入扩展ID: "Enter extension ID",
  查询: "Look up",
  "发布者：{publisher}": "Publisher: {publisher}",
  "版本：": "Version:",
  最新: "latest",
  "资源：{asset}": "Asset: {asset}",
  取消: "Cancel",
  确认: "Confirm",
  加载自定义扩展: "Load custom extension",
  推荐方式: "Sort by",
  最多喜欢: "Most liked",
  最近更新: "Recently updated",
  最新创建: "Newest",
  最多投币: "Most donations",
  "第 {page} 页": "Page {page}",
  " / 共 {total} 个": " / {total} in all",
  上一页: "Previous page",
  下一页: "Next page",
  未知扩展: "Unknown extension",
  暂无描述: "No description",
  "成功导入 {done} 个扩展，失败导入 {failed} 个扩展": "{done} extensions imported, {failed} failed",
  加载ExtFind扩展: "Load ExtFind extension",
  "从 ExtFind 加载扩展，可以从 {address} 获取。": "Load extensions from ExtFind; they are available at {address}.",
  // Default project.
  "当前作品已设置为默认作品，下次启动时将加载此作品。":
    "The current project has been set as the default project and will be loaded at the next start.",
  "保存默认作品失败: {error}": "Saving the default project failed: {error}",
  // Coordinate controls of the stage.
  开启坐标: "Show coordinates",
  关闭坐标: "Hide coordinates",
  缩小字体: "Smaller text",
  放大字体: "Larger text",
  // Debug window.
  调试窗口: "Debug window",
  "IndexedDB 调试工具": "IndexedDB debug tool",
  "输入要存入 IndexedDB (PQ_Backpack / backpack) 的数据 (JSON 格式):":
    "Data to store in IndexedDB (PQ_Backpack / backpack), as JSON:",
  执行写入: "Write",
  关闭: "Close",
  "JSON 解析错误: {error}": "JSON parse error: {error}",
  "错误：传入的数据数组为空或无效！": "Error: the given list is empty or invalid!",
  "打开数据库失败: {error}": "Opening the database failed: {error}",
  "成功：数据已存入，且符合 keyPath 要求！": "Success: the data is stored and fits the key path!",
  "写入失败: {error}": "Writing failed: {error}",
};

/** Those that stand in no component as a message of its own are translated under this id. */
export const fixedTextId = (exact: string): string => `fixed/${englishWordings[exact]}`;
