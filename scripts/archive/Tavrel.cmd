@set UV_THREADPOOL_SIZE=64
@"%~dp0node.exe" "%~dp0app\main\main.js" %*
