/**
 * Texts of the build in the cloud, which are the code host's log. They are Chinese there, and stay so for who reads
 * Chinese; this is what all others see.
 */
const englishWordings: Readonly<Record<string, string>> = {
  "如果您想手动构建您的安卓APK，请点击最下面的打包按钮。如果您希望使用自动构建，那么请点击Github自动构建，同时请务必确保您的包名为":
    "To build the Android package by hand, use the Package button at the bottom. For the automatic build, press the automatic-build button and give the package name the form",
  "com.应用名称.作者": "com.app-name.author",
  "格式，只能包含英文": ", in English letters only",
  Github自动构建: "Automatic build on GitHub",
  "打包并上传...": "Packaging and uploading...",
  "仓库已创建: {address}": "Repository created: {address}",
  "构建产物 Release: {address}": "Release with the result: {address}",
  "错误: {error}": "Error: {error}",
  操作日志: "Log",
  暂无日志: "No entries",
  复制日志: "Copy log",
  清空日志: "Clear log",
  "显示最新 {n} 条": "Showing the latest {n} entries",
  构建完成: "Build finished",
  "产物: {name}": "Result: {name}",
  "下载链接: {address}": "Download link: {address}",
  "Release 页面: {address}": "Release page: {address}",
  复制下载链接: "Copy download link",
  关闭: "Close",
  删除临时仓库: "Delete temporary repository",
  "确定要删除临时仓库吗？该操作不可恢复。": "Delete the temporary repository? This cannot be undone.",
  "用户请求删除仓库: {address}": "User asked to delete the repository: {address}",
  仓库已删除: "Repository deleted",
  "仓库已删除: {address}": "Repository deleted: {address}",
  删除失败: "Deletion failed",
  "删除仓库失败: {reason}": "Could not delete the repository: {reason}",
  "删除失败: {reason}": "Deletion failed: {reason}",
  "删除失败: 您没有此仓库的管理员权限。": "Deletion failed: you have no administrator rights for this repository.",
  "请手动在GitHub上删除仓库: {address}": "Please delete the repository on GitHub yourself: {address}",
  开始打包并上传流程: "Starting to package and upload",
  "内置 TOKEN 不可用，请配置环境变量 PACKAGER_GITHUB_TOKEN 或 GH_TOKEN":
    "No token available; set the environment variable PACKAGER_GITHUB_TOKEN or GH_TOKEN",
  "使用内置 TOKEN 进行构建，用户: {user}": "Building with the configured token, user: {user}",
  "打包完成，文件名: {name}": "Packaging finished, file name: {name}",
  "上传并构建完成: {name}": "Upload and build finished: {name}",
  上传失败: "Upload failed",
  "开始本地打包...": "Packaging on this computer...",
  "打包完成: {name}": "Packaging finished: {name}",
  "打包出错: {error}": "Packaging failed: {error}",
  开始生成预览: "Making the preview",
  "预览生成完成: {name}": "Preview finished: {name}",
  "预览生成失败: {error}": "Preview failed: {error}",
  "正在检查用户类型...": "Checking the kind of account...",
  "正在从模板仓库生成新仓库...": "Making a new repository from the template...",
  "正在从模板仓库生成新仓库 (组织)...": "Making a new repository of the organisation from the template...",
  "仓库已从模板生成: {address}": "Repository made from the template: {address}",
  "正在添加构建工作流...": "Adding the build workflow...",
  构建工作流已添加: "Build workflow added",
  "开始上传打包文件 {name} 到仓库 {repository} ...": "Uploading the package {name} to the repository {repository} ...",
  打包文件上传完成: "Package uploaded",
  "已触发 GitHub Actions workflow，开始轮询执行状态...": "Workflow started, waiting for its result...",
  "工作流状态: {status} 结论: {conclusion}": "Workflow status: {status}, conclusion: {conclusion}",
  "工作流执行成功，尝试获取 Release 及其资产...": "Workflow succeeded, looking for the release and its files...",
  "找到 release 资产: {name}": "Release file found: {name}",
  临时仓库已自动删除: "Temporary repository deleted",
  "警告: 无法自动删除临时仓库，请手动删除: {address}":
    "Warning: could not delete the temporary repository, please delete it yourself: {address}",
  "无法获取用户信息: {status}": "Could not read the account: {status}",
  "无法从模板生成仓库 (status: {status}). 错误: {error}":
    "Could not make the repository from the template (status: {status}). Error: {error}",
  "上传文件失败: {status} {error}": "Upload of the file failed: {status} {error}",
  "触发 workflow 失败: {status} {error}": "Could not start the workflow: {status} {error}",
  "获取 release 失败: {status} {error}": "Could not read the release: {status} {error}",
  "未找到 release 资产": "No release file found",
};

const placeholders = /\{(\w+)\}/g;
const fill = (text: string, values: Record<string, unknown>): string =>
  text.replace(placeholders, (placeholder, name) => (Object.hasOwn(values, name) ? String(values[name]) : placeholder));

/** The text as it stands in Chinese, its English wording in every other language; `{name}` takes `values.name`. */
export function fixedText(locale: string, exact: string, values: Record<string, unknown> = {}): string {
  return fill(locale.startsWith("zh") ? exact : (englishWordings[exact] ?? exact), values);
}

/** Each wording with a pattern that finds its values in a text that is filled in already. */
const patterns = Object.keys(englishWordings).map((exact) => {
  const escaped = exact.replace(/[.*+?^$()[\]\\|]/g, "\\$&");
  return { exact, pattern: new RegExp(`^${escaped.replace(placeholders, "(?<$1>[^]*)")}$`) };
});

/** The same for texts that come with their values in them. */
export function rewordText(locale: string, text: string): string {
  if (locale.startsWith("zh")) return text;
  const found = Object.hasOwn(englishWordings, text)
    ? { exact: text, pattern: null }
    : patterns.find(({ pattern }) => pattern.test(text));
  return found ? fixedText(locale, found.exact, found.pattern?.exec(text)?.groups) : text;
}
